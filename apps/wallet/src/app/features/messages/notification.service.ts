import { Injectable } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { NEVER, type Observable } from 'rxjs';
import type { Reading } from '../certificates/held-certificate';
import type { EnrichedNotification } from './enriched-notification';

/** The brands' messages about certificates that the wallet owns on the current chain type. */
@Injectable({ providedIn: 'root' })
export class NotificationService {
  /** The messages with the state of their read, for a page that must tell "loading" and "failed" from "none". */
  readonly $reading: Observable<Reading<EnrichedNotification[]>> = NEVER;
  /** Each list that was read. */
  readonly $notifications: Observable<EnrichedNotification[]> = NEVER;

  async init(): Promise<void> {
    // There are no messages yet.
  }

  /** Reads again, for a page that shows a failed read. */
  retry(): void {
    // There are no messages yet.
  }

  $notificationFilterByCertificateId(_certificateId: string, _network?: Network): Observable<EnrichedNotification[]> {
    return NEVER;
  }

  $notificationUnreadFilterByCertificateId(
    _certificateId: string,
    _network?: Network,
  ): Observable<EnrichedNotification[]> {
    return NEVER;
  }

  $getUnreadNotification(): Observable<EnrichedNotification[]> {
    return NEVER;
  }

  /** Callers do not wait. */
  markAsRead(_tokenId: string, _messageId: ZerlinTokenId): void {
    // There are no messages yet.
  }
}
