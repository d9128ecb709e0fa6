import { AsyncPipe } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, input, output } from '@angular/core';
import { IonModal } from '@ionic/angular/ion-modal';
import { TranslatePipe } from '@ngx-translate/core';
import { AuthorDoubtComponent } from '../../common/author-doubt.component';
import { ImageProxyPipe } from '../../pipes/pipes';

/**
 * Shows a picture on the whole screen, to be enlarged by a pinch or a double tap. It opens when it is created, and closes
 * when `isPageShown` turns false. Call `loadPhotoViewer` first.
 */
@Component({
  selector: 'lib-photo-viewer',
  imports: [AsyncPipe, AuthorDoubtComponent, ImageProxyPipe, IonModal, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <!-- Ionic reads the name when the element comes into the page. Within this block it is bound by then. -->
    @if (url(); as url) {
      <ion-modal
        #modal
        class="modal--full_screen"
        [isOpen]="isPageShown()"
        [attr.aria-label]="name()"
        (didDismiss)="closed.emit()"
      >
        <ng-template>
          <swiper-container zoom="true">
            <swiper-slide>
              <div class="swiper-zoom-container"><img [attr.src]="url | imageProxy | async" [alt]="name()" /></div>
            </swiper-slide>
          </swiper-container>
          <lib-author-doubt />
          <button
            type="button"
            [attr.aria-label]="'ProductVerifiedDetails.close' | translate"
            (click)="modal.dismiss()"
          >
            <svg viewBox="0 0 24 24" aria-hidden="true"><path d="m6 6 12 12M18 6 6 18" /></svg>
          </button>
        </ng-template>
      </ion-modal>
    }
  `,
  styleUrl: './photo-viewer.component.scss',
})
export class PhotoViewerComponent {
  readonly url = input.required<string>();
  /** What the picture shows, for screen readers. */
  readonly name = input.required<string>();
  /** Ionic only hides a page that is left. */
  readonly isPageShown = input(true);
  readonly closed = output();
}
