import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { ViewDidEnter } from '@ionic/angular';
import { UserService } from '../../../core/account/user.service';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { TestModeNoticeComponent } from '../../../core/ui/test-mode-notice.component';
import { BadgeListService } from './badge-list.service';
import { PoapNftListLegacyComponent } from './poap-nft-list-legacy.component';
import { PoapNftListNewComponent } from './poap-nft-list-new.component';

/** The wallet's attendance badges, shown like the products of a brand, in the legacy look or in the redesigned one. */
@Component({
  selector: 'app-poap-nft-list',
  imports: [PoapNftListLegacyComponent, PoapNftListNewComponent, TestModeNoticeComponent],
  providers: [BadgeListService],
  template: `
    <div class="ion-page">
      @switch (isRedesigned()) {
        @case (false) {
          <app-poap-nft-list-legacy />
        }
        @case (true) {
          @defer (on immediate) {
            <app-poap-nft-list-new />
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
export class PoapNftListPage implements ViewDidEnter {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly list = inject(BadgeListService);

  protected readonly isTestMode = toSignal(inject(UserService).$isTestMode);
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newCollectionsList'));

  ionViewDidEnter(): void {
    this.eventLogger.logScreen('poap-nft-list', { brandId: this.list.brandName() });
  }
}
