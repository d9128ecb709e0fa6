import { Component, computed, effect, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { SafePipe } from '../../pipes/pipes';
import { isOtherWebsite } from '../../pipes/script-address';
import { FilmOpener } from './film-opener';
import { MediaFailureComponent } from './media-failure.component';
import { PictureComponent } from './picture.component';
import { extractYoutubeId, getYoutubeEmbedUrl, getYoutubePage, getYoutubeThumbnail } from './youtube';

/**
 * Frames what a brand has linked: a YouTube video by its id, another website in a sandbox. Where YouTube can't be framed,
 * the video's picture opens its page.
 */
@Component({
  selector: 'lib-player',
  imports: [MediaFailureComponent, PictureComponent, SafePipe, TranslatePipe],
  template: `
    <!-- A new frame for each address: changing a frame's address would add a step to the back button's history. -->
    @for (frame of frames(); track frame.address) {
      @if (frame.film && opener) {
        <!-- A carousel would take the click for a tap on its slide. -->
        <button
          type="button"
          [attr.aria-label]="'CertificateInfos.view.video' | translate"
          (click)="opener.open(frame.film.page); $event.stopPropagation()"
        >
          <lib-picture [url]="frame.film.still" />
          <svg viewBox="0 0 24 24" aria-hidden="true"><path d="M9 6.5v11l9-5.5z" /></svg>
        </button>
      } @else if (frame.film) {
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

  /** A YouTube video can be played. */
  readonly loaded = output();

  protected readonly opener = inject(FilmOpener, { optional: true });

  protected readonly frames = computed(() => {
    const url = this.url();
    const videoId = extractYoutubeId(url);
    if (videoId) {
      const film = { page: getYoutubePage(videoId), still: getYoutubeThumbnail(videoId) };
      return [{ address: getYoutubeEmbedUrl(videoId), film }];
    }
    return url && this.mediaType() !== 'youtube' && isOtherWebsite(url) ? [{ address: url, film: undefined }] : [];
  });

  constructor() {
    effect(() => {
      if (this.opener && this.frames()[0]?.film) this.loaded.emit();
    });
  }
}
