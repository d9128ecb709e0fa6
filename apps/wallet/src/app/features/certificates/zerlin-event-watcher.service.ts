import { Injectable, Injector, inject } from '@angular/core';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { Events } from '@zerlinprivate/wallet-shared-components/frame';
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
import type { ContractEventLog } from './indexing-records';
import { WatcherCursors, type Cursor } from './watcher-cursors';
import { ZerlinBlockchainProxyService } from './zerlin-blockchain-proxy.service';
import { ZerlinBlockchainSyncService } from './zerlin-blockchain-sync.service';

const pollInterval = 5000;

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
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly injector = inject(Injector);
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly topics = inject(Events);
  private readonly user = inject(UserService);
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
    if (!hasTransfers && !messages.length) return;

    this.messagesChanged.next();
    for (const transfer of incoming) this.transferToReceived.next(transfer);
    for (const transfer of outgoing) this.topics.publish('TransferFrom', transfer);
    if (hasTransfers) this.sync.syncAllCertificate({});

    const { NewsAnnouncer } = await import('./news-announcer');
    const announcer = this.injector.get(NewsAnnouncer);
    announcer.announce('MessageReceive', messages);
    announcer.announce('TransferTo', incoming);
    announcer.announce('TransferFrom', outgoing);
  }
}
