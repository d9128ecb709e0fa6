import { Component, input } from '@angular/core';
import type { MediaCarouselItem } from './media-carousel-item';

/** A slide with a YouTube video. It also stands by itself, in a message. */
@Component({ selector: 'app-youtube-media', template: '' })
export class YoutubeMediaComponent {
  readonly media = input.required<MediaCarouselItem>();
}
