import { ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { BehaviorSubject, defer, distinctUntilChanged, filter, map, type Observable } from 'rxjs';
import { environment } from '../../../environments/environment';
import { singleFlight } from '../../core/helpers/single-flight';
import { firstScreenShown } from '../../core/platform/first-screen';
import type { Reading } from '../certificates/held-certificate';
import type { DecentralizedMessageService } from './decentralized-message.service';
import type { EnrichedNotification } from './enriched-notification';

/**
 * The brands' messages about certificates that the wallet owns on the current chain type. The tab bar shows their
 * number on the first screen, so the code that reads them is loaded after it.
 */
@Injectable({ providedIn: 'root' })
export class NotificationService {
  private readonly errorHandler = inject(ErrorHandler);
  private readonly injector = inject(Injector);

  private readonly reading = new BehaviorSubject<Reading<EnrichedNotification[]>>({ status: 'reading' });
  private readonly isInit = new BehaviorSubject(false);
  private messages?: DecentralizedMessageService;

  /** True once the messages are being read. */
  readonly $isInit = this.isInit.asObservable();

  /**
   * The messages with the state of their read, for a page that must tell "loading" and "failed" from "none". Unless it
   * is `current`, messages may be missing from `value`.
   */
  readonly $reading: Observable<Reading<EnrichedNotification[]>> = defer(() => {
    void this.start();
    return this.reading;
  });

  /** Each list that was read. While the messages load for the first time, it grows. */
  readonly $notifications: Observable<EnrichedNotification[]> = this.reading.pipe(
    map(({ value }) => value),
    filter((list) => !!list),
    distinctUntilChanged(),
  );

  /** Starts to read the messages once the first screen is shown. */
  async init(): Promise<void> {
    await firstScreenShown(this.injector.get(Router));
    await this.start();
  }

  /** Reads again, for a page that shows a failed read. */
  retry(): void {
    if (this.messages) void this.messages.getNotifications();
    else void this.start();
  }

  /** An id is unique only within its network, so name it if you know it. */
  $notificationFilterByCertificateId(certificateId: string, network?: Network): Observable<EnrichedNotification[]> {
    return this.$notifications.pipe(map((list) => list.filter(isAbout(certificateId, network))));
  }

  $notificationUnreadFilterByCertificateId(
    certificateId: string,
    network?: Network,
  ): Observable<EnrichedNotification[]> {
    return this.$getUnreadNotification().pipe(map((list) => list.filter(isAbout(certificateId, network))));
  }

  /** For counts, so unlike `$notifications` it gives an empty list as soon as another wallet is read. */
  $getUnreadNotification(): Observable<EnrichedNotification[]> {
    return this.reading.pipe(
      filter(() => this.isInit.value),
      map(({ value = [] }) => value.filter(({ isRead }) => !isRead)),
    );
  }

  /** Every list shows the message as read at once, while its read receipt is sent to the chain. Callers do not wait. */
  markAsRead(tokenId: string, messageId: ZerlinTokenId, network?: Network): void {
    void this.sendReadReceipt(tokenId, messageId, network);
  }

  private async sendReadReceipt(...message: Parameters<DecentralizedMessageService['markAsRead']>): Promise<void> {
    try {
      if (await this.messages?.markAsRead(...message)) await this.messages?.getNotifications();
    } catch (error) {
      this.errorHandler.handleError(error);
    }
  }

  private readonly start = singleFlight(async () => {
    if (this.messages || environment.appType === 'web') return;
    this.reading.next({ status: 'reading' });
    try {
      const { DecentralizedMessageService } = await import('./decentralized-message.service');
      this.messages = this.injector.get(DecentralizedMessageService);
      this.messages.$reading.subscribe((reading) => this.reading.next(reading));
      this.messages.init();
      this.isInit.next(true);
    } catch (error) {
      this.errorHandler.handleError(error);
      this.reading.next({ status: 'failed' });
    }
  });
}

const isAbout =
  (certificateId: string, network?: Network) =>
  (message: EnrichedNotification): boolean =>
    message.tokenId === String(certificateId) && (!network || message.network === network);
