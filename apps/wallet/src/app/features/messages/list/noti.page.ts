import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { UserService } from '../../../core/account/user.service';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { TestModeNoticeComponent } from '../../../core/ui/test-mode-notice.component';
import { NotificationListService } from './notification-list.service';
import { NotificationsLegacyComponent } from './notifications-legacy.component';
import { NotificationsNewComponent } from './notifications-new.component';

/** The tab of the brands' messages, in its legacy look or in the redesigned one. */
@Component({
  selector: 'app-noti',
  imports: [NotificationsLegacyComponent, NotificationsNewComponent, TestModeNoticeComponent],
  providers: [NotificationListService],
  template: `
    @switch (isRedesigned()) {
      @case (false) {
        <app-notifications-legacy />
      }
      @case (true) {
        @defer (on immediate) {
          <app-notifications-new />
        }
      }
    }
    @if (isTestMode()) {
      @defer (on immediate) {
        <app-test-mode-notice />
      }
    }
  `,
})
export class NotiPage {
  protected readonly isTestMode = toSignal(inject(UserService).$isTestMode);
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newNotificationsPage'));

  constructor() {
    inject(EventLoggerService).logScreen('notif');
  }
}
