import { Component, input, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { GalleryItem } from './gallery';
import { PictureComponent } from './picture.component';

const play = 'M9 6.5v11l9-5.5z';
const cube = 'm12 4 7 4v8l-7 4-7-4V8zM5 8l7 4 7-4M12 12v8';

/** The strip from which the user picks what the viewer shows. */
@Component({
  selector: 'lib-thumbnails',
  imports: [PictureComponent, TranslatePipe],
  template: `
    @for (item of items(); track $index) {
      @let kind = kinds[item.kind];
      <button
        type="button"
        [attr.aria-label]="(kind.name | translate) + ' ' + ($index + 1) + '/' + $count"
        [attr.aria-pressed]="item === selected()"
        (click)="selected.set(item)"
      >
        <lib-picture [url]="item.thumbnail" loading="lazy" />
        @if (kind.sign) {
          <svg viewBox="0 0 24 24" aria-hidden="true"><path [attr.d]="kind.sign" /></svg>
        }
      </button>
    }
  `,
  styleUrl: './thumbnails.component.scss',
})
export class ThumbnailsComponent {
  readonly items = input.required<GalleryItem[]>();
  readonly selected = model<GalleryItem>();

  protected readonly kinds: Record<GalleryItem['kind'], { name: string; sign?: string }> = {
    picture: { name: 'CertificateInfos.view.picture' },
    '3dModel': { name: 'CertificateInfos.view.3dModel', sign: cube },
    video: { name: 'CertificateInfos.view.video', sign: play },
    youtube: { name: 'CertificateInfos.view.video', sign: play },
    arPreview: { name: 'ProductDetails.viewInAR' },
  };
}
