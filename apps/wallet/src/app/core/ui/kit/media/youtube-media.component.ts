import { Component, computed, input, linkedSignal } from '@angular/core';
import {
  PictureComponent,
  PlayerComponent,
  extractYoutubeId,
  injectIsDisplayed,
} from '@zerlinprivate/wallet-shared-components/passport';
import type { MediaCarouselItem } from './media-carousel-item';

/** A slide with a YouTube video. It also stands by itself, in a message. */
@Component({
  selector: 'app-youtube-media',
  imports: [PictureComponent, PlayerComponent],
  template: `
    @if (isCurrent() && isDisplayed()) {
      <lib-player mediaType="youtube" [url]="media().url" (loaded)="hasLoaded.set(true)" />
    }
    @if (preview(); as picture) {
      <lib-picture [url]="picture" />
    }
  `,
  styles: `
    :host {
      --crop: 100%;

      position: relative;
      display: block;
      width: 100%;
      aspect-ratio: 16 / 9;
    }

    lib-picture {
      position: absolute;
      inset: 0;
    }
  `,
})
export class YoutubeMediaComponent {
  readonly media = input.required<MediaCarouselItem>();
  /** While it is false, nothing is loaded from YouTube, and a video that was playing ends. */
  readonly isCurrent = input(true);

  protected readonly isDisplayed = injectIsDisplayed();
  private readonly videoId = computed(() => extractYoutubeId(this.media().url));
  /** The video in the player. If the same one is read again, the player stays, and doesn't emit `loaded` again. */
  private readonly playing = computed(() => (this.isCurrent() && this.isDisplayed() ? this.videoId() : undefined));
  protected readonly hasLoaded = linkedSignal({ source: this.playing, computation: () => false });
  /** The still picture, until the player has loaded. Without a video in the address, the player shows a failure. */
  protected readonly preview = computed(() => (this.hasLoaded() || !this.videoId() ? undefined : this.media().preview));
}
