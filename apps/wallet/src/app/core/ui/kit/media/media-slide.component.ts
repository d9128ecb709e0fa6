import { Component, input } from '@angular/core';
import { MissingPartComponent, PictureComponent } from '@zerlinprivate/wallet-shared-components/passport';
import { ArMediaComponent } from './ar-media.component';
import type { MediaCarouselItem } from './media-carousel-item';
import { PictureMediaFullscreenComponent } from './picture-media-fullscreen.component';
import { PictureMediaComponent } from './picture-media.component';
import { ThreeDimensionsMediaComponent } from './three-dimensions-media.component';
import { VideoMediaComponent } from './video-media.component';
import { YoutubeMediaComponent } from './youtube-media.component';

/** The medium of one slide. A type that it doesn't know leaves the slide empty. */
@Component({
  selector: 'app-media-slide',
  imports: [
    ArMediaComponent,
    MissingPartComponent,
    PictureComponent,
    PictureMediaComponent,
    PictureMediaFullscreenComponent,
    ThreeDimensionsMediaComponent,
    VideoMediaComponent,
    YoutubeMediaComponent,
  ],
  template: `
    @let item = media();
    @switch (item.type) {
      @case ('picture') {
        @if (isFullscreen()) {
          <app-picture-media-fullscreen [media]="item" [isCurrent]="isCurrent()" />
        } @else {
          <app-picture-media [media]="item" [isCurrent]="isCurrent()" />
        }
      }
      @case ('video') {
        <app-video-media [media]="item" [isCurrentVideo]="isCurrent()" />
      }
      @case ('youtube') {
        <app-youtube-media [media]="item" [isCurrent]="isCurrent()" />
      }
      @case ('AR') {
        <app-ar-media [media]="item" />
      }
      @case ('3dModel') {
        <!-- Once loaded, the model stays while other slides show. -->
        @defer (when isCurrent()) {
          <app-three-dimensions-media [media]="item" [isCurrent]="isCurrent()" />
        } @placeholder {
          @if (item.preview; as preview) {
            <lib-picture [url]="preview" />
          }
        } @error {
          <lib-missing-part />
        }
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
      width: 100%;
      height: 100%;
      overflow: hidden;
    }
  `,
})
export class MediaSlideComponent {
  readonly media = input.required<MediaCarouselItem>();
  readonly isCurrent = input.required<boolean>();
  readonly isFullscreen = input.required<boolean>();
}
