import { AsyncPipe } from '@angular/common';
import { Component, ElementRef, effect, input, linkedSignal, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import {
  ImageRatioFullWidthDirective,
  MediaFailureComponent,
  injectIsDisplayed,
  onReconnection,
} from '@zerlinprivate/wallet-shared-components/passport';
import { ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import type { MediaCarouselItem } from './media-carousel-item';

/** Milliseconds after which a video starts or stops, so that a quick swipe starts none. */
const settlingTime = 200;

/** A slide with a video. It plays without sound, again and again, while it is the current slide. */
@Component({
  selector: 'app-video-media',
  imports: [AsyncPipe, ImageProxyPipe, ImageRatioFullWidthDirective, MediaFailureComponent, TranslatePipe],
  template: `
    @if (hasFailed()) {
      <lib-media-failure />
    } @else if (media().url && isDisplayed()) {
      <!-- \`muted\` is bound because a browser reads the attribute only from parsed HTML, and then refuses to play. -->
      <video
        #video
        libImageRatioFullWidth
        data-e2e="product_view_video"
        loop
        playsinline
        [src]="media().url"
        [attr.poster]="media().preview ?? '' | imageProxy | async"
        [muted]="true"
        [preload]="isCurrentVideo() ? 'auto' : 'none'"
        [attr.aria-label]="'CertificateInfos.view.video' | translate"
        (error)="hasFailed.set(true)"
      ></video>
    }
  `,
  styles: `
    :host,
    video {
      display: block;
      width: 100%;
      height: 100%;
    }
  `,
})
export class VideoMediaComponent {
  readonly media = input.required<MediaCarouselItem>();
  readonly isCurrentVideo = input(false);

  private readonly video = viewChild<ElementRef<HTMLVideoElement>>('video');
  protected readonly isDisplayed = injectIsDisplayed();
  protected readonly hasFailed = linkedSignal({ source: this.media, computation: () => false });

  constructor() {
    onReconnection(() => this.hasFailed.set(false));
    effect((onCleanup) => {
      this.media();
      this.isCurrentVideo();
      this.isDisplayed();
      this.hasFailed();
      const timer = setTimeout(() => this.playIfCurrent(), settlingTime);
      onCleanup(() => clearTimeout(timer));
    });
  }

  private playIfCurrent(): void {
    const video = this.video()?.nativeElement;
    if (!this.isCurrentVideo()) video?.pause();
    else void video?.play().catch((error: unknown) => console.warn('The video does not play', error));
  }
}
