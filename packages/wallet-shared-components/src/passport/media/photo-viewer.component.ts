import { AsyncPipe } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, input, output } from '@angular/core';
import { IonModal } from '@ionic/angular/ion-modal';
import { TranslatePipe } from '@ngx-translate/core';
import { ImageProxyPipe } from '../../pipes/pipes';

/** Shows a picture on the whole screen, to be enlarged by a pinch or a double tap. It opens when it is created. */
@Component({
  selector: 'lib-photo-viewer',
  imports: [AsyncPipe, ImageProxyPipe, IonModal, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <ion-modal
      #modal
      class="modal--full_screen"
      [isOpen]="true"
      [attr.aria-label]="name()"
      (didDismiss)="closed.emit()"
    >
      <ng-template>
        <swiper-container zoom="true">
          <swiper-slide>
            <div class="swiper-zoom-container"><img [src]="url() | imageProxy | async" [alt]="name()" /></div>
          </swiper-slide>
        </swiper-container>
        <button type="button" [attr.aria-label]="'ProductVerifiedDetails.close' | translate" (click)="modal.dismiss()">
          <svg viewBox="0 0 24 24" aria-hidden="true"><path d="m6 6 12 12M18 6 6 18" /></svg>
        </button>
      </ng-template>
    </ion-modal>
  `,
  styles: `
    @use '../look';

    swiper-container {
      width: 100%;
      height: 100%;
      background: look.$tint;
    }

    img {
      width: 100%;
      height: 100%;
      object-fit: contain;
    }

    button {
      @include look.plain-button;
      @include look.over-picture;

      position: absolute;
      top: calc(10px + var(--ion-safe-area-top, 0px));
      right: 12px;
      z-index: 1;
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      border-radius: 50%;
    }

    svg {
      @include look.line-icon(22px);
    }
  `,
})
export class PhotoViewerComponent {
  readonly url = input.required<string>();
  /** What the picture shows, for screen readers. */
  readonly name = input.required<string>();
  readonly closed = output();

  constructor() {
    void import('swiper/element/bundle').then(({ register }) => register());
  }
}
