import { Component, input } from '@angular/core';
import { PictureComponent } from '@zerlinprivate/wallet-shared-components/passport';
import type { MediaCarouselItem } from './media-carousel-item';
import { UrlEncodeParenthesisPipe } from './url-encode-parenthesis.pipe';

/** A slide with a whole picture. */
@Component({
  selector: 'app-picture-media-fullscreen',
  imports: [PictureComponent, UrlEncodeParenthesisPipe],
  template: `<lib-picture [url]="media().url | urlEncodeParenthesis" [loading]="isCurrent() ? 'eager' : 'lazy'" />`,
  styles: `
    :host {
      display: block;
      width: 100%;
      height: 100%;
    }
  `,
})
export class PictureMediaFullscreenComponent {
  readonly media = input.required<MediaCarouselItem>();
  readonly isCurrent = input(true);
}
