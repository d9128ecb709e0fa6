import { NgModule } from '@angular/core';
import { BackUpWarnModalComponent } from './backup/back-up-warn-modal.component';
import { ProductCertVerifiedComponent } from './modals/authenticity/product-cert-verified.component';
import { CongratOnClaimModalComponent } from './modals/congratulation/congrat-on-claim-modal.component';
import { EventsListComponent } from './modals/history/events-list.component';
import { ProductInfoHistoryComponent } from './modals/history/product-info-history.component';
import { ProductInfoYoutubeComponent } from './modals/video/product-info-youtube.component';
import { ClaimSwiperComponent } from './passport/footers/claim-swiper.component';
import { ModelViewerComponent } from './passport/media/model-viewer.component';
import { ProductViewComponent } from './passport/product-view.component';
import { QrCodeComponent } from './passport/qr-code.component';

const components = [
  BackUpWarnModalComponent,
  ClaimSwiperComponent,
  CongratOnClaimModalComponent,
  EventsListComponent,
  ModelViewerComponent,
  ProductCertVerifiedComponent,
  ProductInfoHistoryComponent,
  ProductInfoYoutubeComponent,
  ProductViewComponent,
  QrCodeComponent,
];

/** The passport of a product and what opens from it. */
@NgModule({ imports: components, exports: components })
export class ProductViewModule {}
