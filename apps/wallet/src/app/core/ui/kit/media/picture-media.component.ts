import { Component, input } from '@angular/core';
import { PictureComponent } from '@zerlinprivate/wallet-shared-components/passport';
import type { MediaCarouselItem } from './media-carousel-item';
import { UrlEncodeParenthesisPipe } from './url-encode-parenthesis.pipe';

/** A slide with a picture, cropped to fill its box. It also stands by itself, in a message. */
@Component({
  selector: 'app-picture-media',
  imports: [PictureComponent, UrlEncodeParenthesisPipe],
  template: `<lib-picture [url]="media().url | urlEncodeParenthesis" [loading]="isCurrent() ? 'eager' : 'lazy'" />`,
  styles: `
    :host {
      --crop: 100%;

      display: block;
      width: 100%;
      height: 100%;
    }
  `,
})
export class PictureMediaComponent {
  readonly media = input.required<MediaCarouselItem>();
  readonly isCurrent = input(true);
}
