import { Injectable, Injector, inject } from '@angular/core';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { Events } from '@zerlinprivate/wallet-shared-components/frame';
import {
  EMPTY,
  Subject,
  catchError,
  combineLatest,
  delayWhen,
  distinctUntilChanged,
  exhaustMap,
  filter,
  fromEvent,
  interval,
  merge,
  skip,
  startWith,
  switchMap,
  take,
  type Observable,
} from 'rxjs';
import type { ChainType } from '../../../../config/chain-types';
import { environment } from '../../../../environments/environment';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { reconnections } from '../../../core/native/app-resume';
import type { ContractEventLog } from '../indexing/indexing-records';
import { ZerlinBlockchainProxyService } from '../indexing/zerlin-blockchain-proxy.service';
import { ZerlinBlockchainSyncService } from '../owned/zerlin-blockchain-sync.service';
import { ListRechecks } from './list-rechecks';
import type { Reply } from './new-events';
import { WatcherCursors } from './watcher-cursors';

const pollInterval = 5000;

/** Milliseconds after which the answer to a query is late, just before the query's usual timeout. */
const lateAfter = 9000;

/** For a query whose last answer was late: anybody can fill it with events, and a slow network takes minutes for them. */
const longTimeout = 300_000;

/** Each kind of event, with the argument of it that names the wallet. */
const watched = [
  { cursor: 'messageSentDate', contract: 'messageContract', event: 'MessageSent', argument: '_receiver' },
  { cursor: 'transferToDate', contract: 'smartAssetContract', event: 'Transfer', argument: '_to' },
  { cursor: 'transferFromDate', contract: 'smartAssetContract', event: 'Transfer', argument: '_from' },
] as const;
type Watched = (typeof watched)[number];

/** Emits at once if the page is visible, else at the return to it. */
const $visible = fromEvent(document, 'visibilitychange').pipe(
  startWith(undefined),
  filter(() => !document.hidden),
  take(1),
);

/**
 * Polls the indexing API for the wallet's transfers and messages, and announces each once. An outgoing transfer is
 * published on the topic `TransferFrom` of `Events`. A hidden page asks nothing, as nobody would see its toasts.
 */
@Injectable({ providedIn: 'root' })
export class ZerlinEventWatcherService {
  private readonly cursors = inject(WatcherCursors);
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly injector = inject(Injector);
  private readonly rechecks = inject(ListRechecks);
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly topics = inject(Events);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  private readonly $reconnection = reconnections();
  private readonly transferToReceived = new Subject<ContractEventLog>();
  private readonly ownedChanged = new Subject<void>();
  private readonly messagesChanged = new Subject<void>();
  /** The kinds whose last answer was late. */
  private readonly late = new Set<Watched>();

  /** One item for each certificate that the wallet receives. For a list of them, use `$ownedChanged`. */
  readonly $transferToReceived = this.transferToReceived.asObservable();
  /** Emits once for all certificates that have come or gone since the last poll. */
  readonly $ownedChanged = this.ownedChanged.asObservable();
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
    // After a sleep or on another network, the long query may wait on a dead connection.
    this.$reconnection.subscribe(() => this.late.clear());
    // A switch of wallet or chain type drops the polls that are under way. A tick during a poll is skipped.
    combineLatest([cursorsChecked, chainType, address])
      .pipe(
        switchMap(([, ...account]) => {
          const poll = (late?: Watched): Observable<Reply[]> =>
            interval(pollInterval).pipe(
              exhaustMap(() =>
                $visible.pipe(
                  switchMap(() => this.fetchEvents(late, ...account)),
                  filter((replies) => replies.length > 0),
                  delayWhen(() => $visible), // the user may have left meanwhile
                  // If a query fails, no cursor moves, so the next poll asks for the same events.
                  catchError(() => EMPTY),
                ),
              ),
            );
          return merge(poll(), ...watched.map(poll));
        }),
      )
      .subscribe((replies) => void this.announce(replies));
  }

  /**
   * Asks for all kinds that are not late, or only for the `late` one, which then holds up no other. Returns the replies
   * that list events.
   */
  private async fetchEvents(late: Watched | undefined, chainType: ChainType, address: string): Promise<Reply[]> {
    const kinds = watched.filter((kind) => (this.late.has(kind) ? kind === late : !late));
    if (!kinds.length) return [];
    const list = async (kind: Watched, createdAfter: number): Promise<ContractEventLog[]> => {
      const { contract, event, argument } = kind;
      const filters = { [`returnValues.${argument}`]: address, createdAfter: new Date(createdAfter).toISOString() };
      const askedAt = performance.now();
      try {
        return await this.indexing.getEvents(chainType, contract, event, filters, late && longTimeout);
      } finally {
        if (performance.now() - askedAt > lateAfter) this.late.add(kind);
        else this.late.delete(kind);
      }
    };
    if (!serverClock.isKnown) await list(kinds[0]!, Date.now()); // any answer tells the time
    const replies = await Promise.all(
      kinds.map(async (kind) => {
        const createdAfter = await this.cursors.getDateCursor(kind.cursor);
        const askedAt = { api: serverClock.now(), device: Date.now() };
        return { cursor: kind.cursor, createdAfter, askedAt, events: await list(kind, createdAfter) };
      }),
    );
    return replies.filter(({ events }) => events.length);
  }

  private async announce(listed: Reply[]): Promise<void> {
    const { takeNewEvents } = await import('./new-events'); // the first screen does without it
    const news = await takeNewEvents(this.cursors, listed);
    const { messageSentDate: messages = [], transferToDate: incoming = [], transferFromDate: outgoing = [] } = news;

    for (const transfer of incoming) this.transferToReceived.next(transfer);
    for (const transfer of outgoing) this.topics.publish('TransferFrom', transfer);
    // Also for old transfers: an index that is being rebuilt lists them while its list of the owned certificates fills up.
    if (listed.some(({ cursor }) => cursor !== 'messageSentDate')) this.ownedChanged.next();
    this.messagesChanged.next();
    this.rechecks.start();
    if (incoming.length || outgoing.length) this.sync.syncAllCertificate({});

    const { NewsAnnouncer } = await import('./news-announcer');
    const announcer = this.injector.get(NewsAnnouncer);
    announcer.announce('MessageReceive', messages);
    announcer.announce('TransferTo', incoming);
    announcer.announce('TransferFrom', outgoing);
  }
}
