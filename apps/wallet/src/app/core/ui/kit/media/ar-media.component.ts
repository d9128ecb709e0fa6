import { Component, ElementRef, inject, input, signal } from '@angular/core';
import { PictureComponent } from '@zerlinprivate/wallet-shared-components/passport';
import type { MediaCarouselItem } from './media-carousel-item';
import { UrlEncodeParenthesisPipe } from './url-encode-parenthesis.pipe';

/** A slide with the picture of a model for augmented reality. A small picture is enlarged until it fills the box. */
@Component({
  selector: 'app-ar-media',
  imports: [PictureComponent, UrlEncodeParenthesisPipe],
  template: `
    <lib-picture
      [url]="media().preview | urlEncodeParenthesis"
      [style.--crop]="isSmall() ? '100%' : null"
      (loaded)="compare()"
    />
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
      height: 100%;
    }
  `,
})
export class ArMediaComponent {
  readonly media = input.required<MediaCarouselItem>();

  private readonly box = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly isSmall = signal(false);

  protected compare(): void {
    const { naturalWidth, naturalHeight } = this.box.querySelector('img')!;
    this.isSmall.set(naturalWidth <= this.box.clientWidth && naturalHeight <= this.box.clientHeight);
  }
}
