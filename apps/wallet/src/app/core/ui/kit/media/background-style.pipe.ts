import { Pipe, type PipeTransform } from '@angular/core';
import type { MediaCarouselItem } from './media-carousel-item';

/** What shows around a medium that does not fill its slide. */
@Pipe({ name: 'backgroundStyle' })
export class BackgroundStylePipe implements PipeTransform {
  transform({ type }: MediaCarouselItem): Record<string, string> {
    return { 'background-color': isFilm(type) ? '#000' : 'var(--color-new-grey)' };
  }
}

export const isFilm = (type?: MediaCarouselItem['type']): boolean => type === 'video' || type === 'youtube';
