import { Component, input } from '@angular/core';
import type { MediaCarouselItem } from './media-carousel-item';

/** A slide with a picture. It also stands by itself, in a message. */
@Component({ selector: 'app-picture-media', template: '' })
export class PictureMediaComponent {
  readonly media = input.required<MediaCarouselItem>();
}
