import { NgModule } from '@angular/core';
import { BackUpWarnModalComponent } from './backup/back-up-warn-modal.component';
import { ProductCertVerifiedComponent } from './modals/authenticity/product-cert-verified.component';
import { CongratOnClaimModalComponent } from './modals/congratulation/congrat-on-claim-modal.component';
import { EventsListComponent } from './modals/history/events-list.component';
import { ProductInfoHistoryComponent } from './modals/history/product-info-history.component';

const components = [
  BackUpWarnModalComponent,
  CongratOnClaimModalComponent,
  EventsListComponent,
  ProductCertVerifiedComponent,
  ProductInfoHistoryComponent,
];

/** The passport of a product and what opens from it. */
@NgModule({ imports: components, exports: components })
export class ProductViewModule {}
