import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { UserService } from '../../../core/account/user.service';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { TestModeNoticeComponent } from '../../../core/ui/test-mode-notice.component';
import { BrandProductsService } from '../brand-products.service';
import { BrandProductListLegacyPage } from './brand-product-list-legacy.page';
import { BrandProductListNewPage } from './brand-product-list-new.page';
import { ListedBrandService } from './listed-brand.service';

/** The wallet's certificates of one brand, owned and pending, in their legacy look or in the redesigned one. */
@Component({
  selector: 'app-product-brand',
  imports: [BrandProductListLegacyPage, BrandProductListNewPage, TestModeNoticeComponent],
  providers: [BrandProductsService, ListedBrandService],
  template: `
    <div class="ion-page">
      @switch (isRedesigned()) {
        @case (false) {
          <app-brand-product-list-legacy />
        }
        @case (true) {
          @defer (on immediate) {
            <app-brand-product-list-new />
          }
        }
      }
      @if (isTestMode()) {
        @defer (on immediate) {
          <app-test-mode-notice />
        }
      }
    </div>
  `,
})
export class BrandProductListPage {
  protected readonly isTestMode = toSignal(inject(UserService).$isTestMode);
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newCollectionsList'));

  constructor() {
    const { brandId } = inject(ListedBrandService);
    inject(EventLoggerService).logScreen('brand-product-list', { brandId });
  }
}
