import { ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import {
  BehaviorSubject,
  concatMap,
  defer,
  distinctUntilChanged,
  filter,
  lastValueFrom,
  map,
  type Observable,
} from 'rxjs';
import { environment } from '../../../environments/environment';
import { ZerlinService } from '../../core/account/zerlin.service';
import { singleFlight } from '../../core/helpers/single-flight';
import { firstScreenShown } from '../../core/platform/first-screen';
import type { DecentralizedMessageService } from './decentralized-message.service';
import { isAbout, type EnrichedNotification } from './enriched-notification';
import type { MessagesReading } from './messages-reading';

/**
 * The brands' messages about certificates that the wallet owns on the current chain type. The tab bar shows their
 * number on the first screen, so the code that reads them is loaded after it.
 */
@Injectable({ providedIn: 'root' })
export class NotificationService {
  private readonly errorHandler = inject(ErrorHandler);
  private readonly injector = inject(Injector);
  private readonly zerlin = inject(ZerlinService);

  private readonly reading = new BehaviorSubject<MessagesReading>({ status: 'reading' });
  private readonly isInit = new BehaviorSubject(false);
  private messages?: DecentralizedMessageService;

  /** True once the messages are being read. */
  readonly $isInit = this.isInit.asObservable();

  /**
   * The messages with the state of their read, for a page that must tell "loading" and "failed" from "none". Unless it
   * is `current`, messages may be missing from `value`. Subscribing starts the read at once, and repeats a failed one.
   */
  readonly $reading: Observable<MessagesReading> = defer(() => {
    if (!this.messages || this.reading.value.status === 'failed') this.retry();
    return this.reading;
  });

  /** Each list that was read. While the messages load for the first time, it grows. */
  readonly $notifications: Observable<EnrichedNotification[]> = this.$reading.pipe(
    map(({ value }) => value),
    filter((list) => !!list),
    distinctUntilChanged(),
  );

  /**
   * Waits for the first screen. The push service asks the user for a permission, so it starts only once `mayAsk` has
   * settled. The messages don't need it, and don't wait for it.
   */
  async init(mayAsk?: Promise<unknown>): Promise<void> {
    if (environment.appType === 'web') return;
    await firstScreenShown(this.injector.get(Router));
    void this.initBatch(mayAsk);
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

  /**
   * For counts on other pages: it waits for the first screen, and gives an empty list as soon as the messages of another
   * wallet are read.
   */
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

  /** Without push notices, the messages still come while the app is open. */
  private async initBatch(mayAsk?: Promise<unknown>): Promise<void> {
    try {
      await mayAsk;
      const { PushNotices } = await import('../../core/native/push-notices');
      const push = this.injector.get(PushNotices);
      await push.start(environment.batchAPI);
      const $address = this.zerlin.$address.pipe(distinctUntilChanged());
      await lastValueFrom($address.pipe(concatMap((address) => push.setUser(address))));
    } catch (error) {
      console.warn('There will be no push notices', error);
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
