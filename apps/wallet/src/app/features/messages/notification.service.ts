import { Injectable } from '@angular/core';

/** Will bring push notices and the brands' messages. */
@Injectable({ providedIn: 'root' })
export class NotificationService {
  async init(): Promise<void> {
    // There are no messages yet.
  }
}
