import { Component } from '@angular/core';
import { NotificationsLegacyComponent } from './notifications-legacy.component';

/** The tab of the brands' messages. */
@Component({
  selector: 'app-noti',
  imports: [NotificationsLegacyComponent],
  template: '<app-notifications-legacy />',
})
export class NotiPage {}
