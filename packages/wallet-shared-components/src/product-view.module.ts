import { NgModule } from '@angular/core';
import { BackUpWarnModalComponent } from './backup/back-up-warn-modal.component';
import { CommonComponentsModule } from './common-components.module';
import { ProdPopoverComponent } from './modals/action-menu/prod-popover.component';
import { ProductCertVerifiedComponent } from './modals/authenticity/product-cert-verified.component';
import { ProductInfoPGeneveComponent } from './modals/certification/product-info-pgeneve.component';
import { ProductInfoSwissMadeComponent } from './modals/certification/product-info-swiss-made.component';
import { CongratOnClaimModalComponent } from './modals/congratulation/congrat-on-claim-modal.component';
import { EventsListComponent } from './modals/history/events-list.component';
import { ProductInfoHistoryComponent } from './modals/history/product-info-history.component';
import { LabelModalComponent } from './modals/label/label-modal.component';
import { ProductInfoComponent } from './modals/sample-sheet/product-info.component';
import { ProductInfoTransparencyItemsComponent } from './modals/transparency/product-info-transparency-items.component';
import { ProductInfoTransparencyComponent } from './modals/transparency/product-info-transparency.component';
import { TransparencyItemModalComponent } from './modals/transparency/transparency-item-modal.component';
import { ProductInfoYoutubeComponent } from './modals/video/product-info-youtube.component';
import { DeclareLostComponent } from './modals/missing-status/declare-lost.component';
import { ProductInfoResellComponent } from './modals/resell/product-info-resell.component';
import { ProductInfoCertComponent } from './modals/ownership-link/product-info-cert.component';
import { TransferCertComponent } from './modals/ownership-link/transfer-cert.component';
import { ClaimSwiperComponent } from './passport/footers/claim-swiper.component';
import { ModelViewerComponent } from './passport/media/model-viewer.component';
import { ProductViewComponent } from './passport/product-view.component';
import { QrCodeComponent } from './passport/qr-code.component';

const components = [
  BackUpWarnModalComponent,
  ClaimSwiperComponent,
  CongratOnClaimModalComponent,
  DeclareLostComponent,
  EventsListComponent,
  LabelModalComponent,
  ModelViewerComponent,
  ProdPopoverComponent,
  ProductCertVerifiedComponent,
  ProductInfoComponent,
  ProductInfoCertComponent,
  ProductInfoHistoryComponent,
  ProductInfoPGeneveComponent,
  ProductInfoSwissMadeComponent,
  ProductInfoTransparencyComponent,
  ProductInfoTransparencyItemsComponent,
  ProductInfoYoutubeComponent,
  ProductInfoResellComponent,
  ProductViewComponent,
  QrCodeComponent,
  TransparencyItemModalComponent,
  TransferCertComponent,
];

/** The passport of a product and what opens from it, with the common components. */
@NgModule({ imports: components, exports: [CommonComponentsModule, ...components] })
export class ProductViewModule {}
