import { NgModule, inject } from '@angular/core';
import { RouterModule } from '@angular/router';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { loadLayout } from './load-layout';
import { ProductDetailPage } from './product-detail.page';

@NgModule({ imports: [ProductDetailPage, RouterModule.forChild([{ path: '', component: ProductDetailPage }])] })
export class ProductDetailPageModule {
  /** The router creates the module as soon as it has preloaded the page. The layout comes with it. */
  constructor() {
    inject(FeatureFlipService)
      .$isFeatureFlipOnce('newProductDetail')
      .subscribe((isRedesigned) => void loadLayout(isRedesigned).catch(() => undefined)); // the page tries again
  }
}
