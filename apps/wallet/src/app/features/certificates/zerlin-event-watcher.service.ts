import { Injectable, inject } from '@angular/core';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { Events, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import {
  EMPTY,
  Subject,
  catchError,
  combineLatest,
  distinctUntilChanged,
  exhaustMap,
  from,
  interval,
  skip,
  switchMap,
} from 'rxjs';
import type { ChainType } from '../../../config/chain-types';
import { environment } from '../../../environments/environment';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { withTimeout } from '../../core/helpers/with-timeout';
import { VibrationService } from '../../core/native/vibration';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { burnAddress } from './burn-address';
import type { ContractEventLog } from './indexing-records';
import { WatcherCursors, type Cursor } from './watcher-cursors';
import { ZerlinBlockchainProxyService } from './zerlin-blockchain-proxy.service';
import { ZerlinBlockchainSyncService } from './zerlin-blockchain-sync.service';

const pollInterval = 5000;
const toastDuration = 2500;

/** Milliseconds for which a toast waits for the name of its product. Mostly the SDK has cached it. */
const nameTimeout = 2000;

/** A brand can send hundreds of certificates at once. */
const maxToasts = 5;

/** Each kind of event, with the argument of it that names the wallet. */
const watched = [
  { cursor: 'messageSentDate', contract: 'messageContract', event: 'MessageSent', argument: '_receiver' },
  { cursor: 'transferToDate', contract: 'smartAssetContract', event: 'Transfer', argument: '_to' },
  { cursor: 'transferFromDate', contract: 'smartAssetContract', event: 'Transfer', argument: '_from' },
] as const;
type Watched = (typeof watched)[number];

interface Reply {
  cursor: Cursor;
  /** A `performance.now()`. */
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

  /** `isStoring` tells whether the native store keeps what is written. If not, the stored cursors are out of date. */
  initWatch(isStoring: Promise<boolean>): void {
    if (environment.appType === 'web') return;
    const cursorsChecked = isStoring.then((isUpToDate) => {
      if (!isUpToDate) this.cursors.restart();
    });
    const chainType = this.user.$chainType.get().pipe(distinctUntilChanged());
    const address = this.zerlin.$address.pipe(distinctUntilChanged());
    // What another wallet received in the meantime is not new.
    address.pipe(skip(1)).subscribe(() => this.cursors.restart());
    // A switch of wallet or chain type drops the poll that is under way. A tick during a poll is skipped.
    combineLatest([cursorsChecked, chainType, address])
      .pipe(
        switchMap(([, ...account]) =>
          interval(pollInterval).pipe(
            // If a query fails, no cursor moves, so the next poll asks for the same events.
            exhaustMap(() => from(this.fetchEvents(...account)).pipe(catchError(() => EMPTY))),
          ),
        ),
      )
      .subscribe((replies) => void this.announce(replies));
  }

  private async fetchEvents(chainType: ChainType, address: string): Promise<Reply[]> {
    const list = ({ contract, event, argument }: Watched, createdAfter: number): Promise<ContractEventLog[]> =>
      this.indexing.getEvents(chainType, contract, event, {
        [`returnValues.${argument}`]: address,
        createdAfter: new Date(createdAfter).toISOString(),
      });
    if (!serverClock.isKnown) await list(watched[0], Date.now()); // any answer tells the time
    return Promise.all(
      watched.map(async (kind) => {
        const createdAfter = await this.cursors.getDateCursor(kind.cursor);
        const askedAt = performance.now();
        return { cursor: kind.cursor, askedAt, events: await list(kind, createdAfter) };
      }),
    );
  }

  private async announce(replies: Reply[]): Promise<void> {
    const [messages = [], incoming = [], outgoing = []] = await Promise.all(
      replies.map(({ cursor, askedAt, events }) => this.cursors.advance(cursor, askedAt, events)),
    );
    const hasTransfers = incoming.length > 0 || outgoing.length > 0;
    if (hasTransfers || messages.length) this.messagesChanged.next();

    messages.forEach((_, index) => this.announceMessage(index));
    for (const transfer of incoming) this.transferToReceived.next(transfer);
    this.announceTransfers('TransferTo', incoming);
    for (const transfer of outgoing) this.topics.publish('TransferFrom', transfer);
    this.announceTransfers('TransferFrom', outgoing);
    if (hasTransfers) this.sync.syncAllCertificate({});
  }

  private announceMessage(index: number): void {
    this.eventLogger.logEvent('watcher_MessageReceive');
    if (index < maxToasts) setTimeout(() => this.toast('Notification.newMessageToaster'), toastDuration * (index + 1));
  }

  private announceTransfers(direction: 'TransferTo' | 'TransferFrom', transfers: readonly ContractEventLog[]): void {
    transfers.forEach(() => this.eventLogger.logEvent(`watcher_${direction}`));
    // An owner who has just deleted a certificate would take the toast for news of a theft.
    const told = transfers.filter((transfer) => !isDeletion(transfer)).slice(0, maxToasts);
    told.forEach(async (transfer) => {
      void this.vibration.vibrateRepeat();
      const product = direction === 'TransferFrom' ? await this.nameOf(transfer) : undefined;
      this.toast(`BlockChainEventToaster.${direction}`, product);
    });
  }

  /** Undefined if no name is known in time. */
  private nameOf({ network, returnValues }: ContractEventLog): Promise<string | undefined> {
    const read = async () => {
      const { genuineProductName } = await import('./product-name');
      return genuineProductName(await this.zerlin.waitForWallet(network), returnValues._tokenId!);
    };
    return withTimeout(nameTimeout, read()).catch(() => undefined);
  }

  private toast(message: string, header?: string): void {
    this.toaster.show({ message, header, position: 'top', duration: toastDuration });
  }
}

const isDeletion = ({ returnValues }: ContractEventLog): boolean =>
  isSameAddress(String(returnValues['_to']), burnAddress);
