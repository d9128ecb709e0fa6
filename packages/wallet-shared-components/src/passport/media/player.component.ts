import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { SafePipe } from '../../pipes/pipes';
import { isOtherWebsite } from '../../pipes/script-address';
import { MediaFailureComponent } from './media-failure.component';
import { extractYoutubeId, getYoutubeEmbedUrl } from './youtube';

/** Frames what a brand has linked: a YouTube video by its id, another website in a sandbox. */
@Component({
  selector: 'lib-player',
  imports: [MediaFailureComponent, SafePipe, TranslatePipe],
  template: `
    <!-- A new frame for each address: changing a frame's address would add a step to the back button's history. -->
    @for (frame of frames(); track frame.address) {
      @if (frame.isYoutube) {
        <iframe
          [src]="frame.address | safe"
          [title]="'CertificateInfos.view.video' | translate"
          allow="accelerometer; autoplay; encrypted-media; gyroscope; picture-in-picture"
          allowfullscreen
          (load)="loaded.emit()"
        ></iframe>
      } @else {
        <!-- With "allow-same-origin", the website could in turn frame a working wallet. -->
        <iframe
          sandbox="allow-scripts"
          [src]="frame.address | safe"
          [title]="'CertificateInfos.view.video' | translate"
          allow="accelerometer; autoplay; encrypted-media; gyroscope; picture-in-picture"
          allowfullscreen
        ></iframe>
      }
    } @empty {
      <lib-media-failure />
    }
  `,
  styleUrl: './player.component.scss',
})
export class PlayerComponent {
  readonly url = input.required<string | undefined>();
  /** An address of the type "youtube" is only framed if it names a video. */
  readonly mediaType = input<string>();

  /** The page of a YouTube video has loaded. */
  readonly loaded = output();

  protected readonly frames = computed(() => {
    const url = this.url();
    const videoId = extractYoutubeId(url);
    if (videoId) return [{ address: getYoutubeEmbedUrl(videoId), isYoutube: true }];
    return url && this.mediaType() !== 'youtube' && isOtherWebsite(url) ? [{ address: url, isYoutube: false }] : [];
  });
}
