import { Component, input, output } from '@angular/core';
import type { MediaCarouselItem } from './media-carousel-item';

/** The media over the whole screen. The page shows it in place of its content, and takes it away again. */
@Component({ selector: 'app-media-carousel-fullscreen', template: '' })
export class MediaCarouselFullscreenComponent {
  readonly carouselItems = input.required<readonly MediaCarouselItem[]>();
  readonly currentMediaIndex = input(0);
  readonly itemBackgroundPicture = input<string>();
  /** The slide that was shown last. */
  readonly closeFullscreen = output<number>();
  /** The slide of the tapped thumbnail. */
  readonly mediaClick = output<number>();
}
