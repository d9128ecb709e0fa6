import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { TestModeNoticeComponent } from '../../../core/ui/test-mode-notice.component';
import { CollectionService } from '../collection.service';
import { BrandListLegacyComponent } from './brand-list-legacy.component';
import { BrandListNewComponent } from './brand-list-new.component';
import { CollectionActionsService } from './collection-actions.service';

/**
 * The first screen: what the wallet holds, with one tile for each brand and one for its badges. It has a legacy look
 * and a redesigned one.
 */
@Component({
  selector: 'app-product',
  imports: [BrandListLegacyComponent, BrandListNewComponent, TestModeNoticeComponent],
  providers: [CollectionActionsService, CollectionService],
  template: `
    <div class="ion-page">
      @switch (isRedesigned()) {
        @case (false) {
          <app-brand-list-legacy />
        }
        @case (true) {
          @defer (on immediate) {
            <app-brand-list-new />
          } @placeholder {
            <div class="ion-page-invisible"></div>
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
export class BrandListPage {
  protected readonly isTestMode = inject(CollectionService).isTestMode;
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newCollectionsList'));

  constructor() {
    inject(EventLoggerService).logScreen('brand-list', {});
  }
}
