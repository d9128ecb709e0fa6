import { NgModule, inject } from '@angular/core';
import { RouterModule, type CanActivateFn } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { loadLayout } from './load-layout';
import { ProductDetailPage } from './product-detail.page';

async function loadChosenLayout(): Promise<void> {
  const isRedesigned = await firstValueFrom(inject(FeatureFlipService).$isFeatureFlip('newProductDetail'));
  await loadLayout(isRedesigned).catch(() => undefined); // the page tries again
}

/** The page before stays on the screen until the layout is there. The web edition has its first picture meanwhile. */
const hasLayout: CanActivateFn = () => inject(WhatPlatformService).isPWA() || loadChosenLayout().then(() => true);

@NgModule({
  imports: [
    ProductDetailPage,
    RouterModule.forChild([{ path: '', canActivate: [hasLayout], component: ProductDetailPage }]),
  ],
})
export class ProductDetailPageModule {
  /** The router creates the module as soon as it has preloaded the page. The layout comes with it. */
  constructor() {
    void loadChosenLayout();
  }
}
