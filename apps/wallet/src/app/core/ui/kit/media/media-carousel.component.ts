import { Component, input, output } from '@angular/core';
import type { FullscreenRequest, MediaCarouselItem } from './media-carousel-item';

/** A product's media, to be swiped through. */
@Component({ selector: 'app-media-carousel', template: '' })
export class MediaCarouselComponent {
  readonly carouselItems = input.required<readonly MediaCarouselItem[]>();
  readonly isFullscreen = input(false);
  /** Counts slides, not items. */
  readonly currentMediaIndex = input(0);
  /** The address of a picture behind the slides. */
  readonly itemBackgroundPicture = input<string>();
  readonly openFullscreen = output<FullscreenRequest>();
  readonly currentMediaIndexChange = output<number>();
}
