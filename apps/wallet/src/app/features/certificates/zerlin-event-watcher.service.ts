import { Injectable, inject } from '@angular/core';
import { Events, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import {
  EMPTY,
  Subject,
  catchError,
  combineLatest,
  distinctUntilChanged,
  exhaustMap,
  forkJoin,
  interval,
  switchMap,
  type Observable,
} from 'rxjs';
import type { ChainType } from '../../../config/chain-types';
import { environment } from '../../../environments/environment';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { VibrationService } from '../../core/native/vibration';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import type { ContractEventLog } from './indexing-records';
import { WatcherCursors, type Cursor } from './watcher-cursors';
import { ZerlinBlockchainProxyService } from './zerlin-blockchain-proxy.service';
import { ZerlinBlockchainSyncService } from './zerlin-blockchain-sync.service';

const pollInterval = 5000;
const toastDuration = 2500;

/** The toasts of a batch all have the same text, and a brand can send hundreds of certificates at once. */
const maxToasts = 5;

/** Each kind of event, with the argument of it that names the wallet. */
const watched = [
  { cursor: 'messageSentDate', contract: 'messageContract', event: 'MessageSent', argument: '_receiver' },
  { cursor: 'transferToDate', contract: 'smartAssetContract', event: 'Transfer', argument: '_to' },
  { cursor: 'transferFromDate', contract: 'smartAssetContract', event: 'Transfer', argument: '_from' },
] as const;

interface Reply {
  cursor: Cursor;
  askedAt: number;
  events: ContractEventLog[];
}

/**
 * Polls the indexing API for the wallet's transfers and messages, and announces each once. An outgoing transfer is
 * published on the topic `TransferFrom` of `Events`.
 */
@Injectable({ providedIn: 'root' })
export class ZerlinEventWatcherService {
  private readonly cursors = inject(WatcherCursors);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly toaster = inject(ToasterService);
  private readonly topics = inject(Events);
  private readonly user = inject(UserService);
  private readonly vibration = inject(VibrationService);
  private readonly zerlin = inject(ZerlinService);

  private readonly transferToReceived = new Subject<ContractEventLog>();
  private readonly messagesChanged = new Subject<void>();

  /** One item for each certificate that the wallet receives. */
  readonly $transferToReceived = this.transferToReceived.asObservable();
  /** Emits when the wallet's messages may have changed: one has come, or a certificate has come or gone. */
  readonly $messagesChanged = this.messagesChanged.asObservable();

  initWatch(): void {
    if (environment.appType === 'web') return;
    // Writes missing cursors now, so that a claim made before the first poll is announced.
    for (const { cursor } of watched) void this.cursors.getDateCursor(cursor);

    const chainType = this.user.$chainType.get().pipe(distinctUntilChanged());
    const address = this.zerlin.$address.pipe(distinctUntilChanged());
    // A switch of wallet or chain type drops the poll that is under way. A tick during a poll is skipped.
    combineLatest([chainType, address])
      .pipe(switchMap((account) => interval(pollInterval).pipe(exhaustMap(() => this.fetchEvents(...account)))))
      .subscribe((replies) => void this.announce(replies));
  }

  /** Emits nothing if a query fails. No cursor moves then, so the next poll asks for the same events. */
  private fetchEvents(chainType: ChainType, address: string): Observable<Reply[]> {
    const queries = watched.map(async ({ cursor, contract, event, argument }): Promise<Reply> => {
      const createdAfter = new Date((await this.cursors.getDateCursor(cursor)) - this.indexing.clockLead).toISOString();
      const filters = { [`returnValues.${argument}`]: address, createdAfter };
      const askedAt = Date.now();
      return { cursor, askedAt, events: await this.indexing.getEvents(chainType, contract, event, filters) };
    });
    return forkJoin(queries).pipe(catchError(() => EMPTY));
  }

  private async announce(replies: Reply[]): Promise<void> {
    const [messages = [], incoming = [], outgoing = []] = await Promise.all(
      replies.map(({ cursor, askedAt, events }) => this.cursors.advance(cursor, askedAt, events)),
    );
    const hasTransfers = incoming.length > 0 || outgoing.length > 0;
    if (hasTransfers || messages.length) this.messagesChanged.next();

    messages.forEach((_, index) => this.announceMessage(index));
    incoming.forEach((transfer, index) => {
      this.transferToReceived.next(transfer);
      this.announceTransfer('TransferTo', index);
    });
    outgoing.forEach((transfer, index) => {
      this.topics.publish('TransferFrom', transfer);
      this.announceTransfer('TransferFrom', index);
    });
    if (hasTransfers) this.sync.syncAllCertificate({});
  }

  private announceMessage(index: number): void {
    this.eventLogger.logEvent('watcher_MessageReceive');
    if (index < maxToasts) setTimeout(() => this.toast('Notification.newMessageToaster'), toastDuration * (index + 1));
  }

  private announceTransfer(direction: 'TransferTo' | 'TransferFrom', index: number): void {
    this.eventLogger.logEvent(`watcher_${direction}`);
    if (index >= maxToasts) return;
    void this.vibration.vibrateRepeat();
    this.toast(`BlockChainEventToaster.${direction}`);
  }

  private toast(message: string): void {
    this.toaster.show({ message, position: 'top', duration: toastDuration });
  }
}
