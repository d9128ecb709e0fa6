import { ErrorHandler, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { mapWithLimit, runInQueue } from '@zerlin/zerlinjs/promise';
import {
  BehaviorSubject,
  Subject,
  auditTime,
  filter,
  firstValueFrom,
  from,
  lastValueFrom,
  mergeMap,
  timer,
  type Subscription,
} from 'rxjs';
import type { ChainType } from '../../../config/chain-types';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import { ApprovalReader } from '../certificates/approval-reader';
import type { ProxyMessageRef, TokenSummary } from '../certificates/indexing-records';
import { ZerlinBlockchainProxyService } from '../certificates/zerlin-blockchain-proxy.service';
import { ZerlinBlockchainSyncService } from '../certificates/zerlin-blockchain-sync.service';
import { keyOf, type EnrichedNotification } from './enriched-notification';
import { MessageReader, NothingToShowError } from './message-reader';
import { listIfKnown, worstOf, type MessagesReading, type Status } from './messages-reading';

/** Each message takes several requests, to the node and to its brand. */
const parallelReads = 10;

/** Milliseconds between two publications while messages arrive: each redraws the lists. */
const updateInterval = 500;

/** Milliseconds after which a server counts as silent. Its other messages are then left for the next round. */
const patience = 10_000;

type Received = ProxyMessageRef & { issuer: string };

/**
 * Why a message is not in the list. The list does not wait for one that is read `aside`, and does not speak of one that
 * is `leftOut`, as it can't be shown.
 */
type Missing = 'reading' | 'failed' | 'aside' | 'leftOut';

const statusInList = (state: Missing): Status => (state === 'aside' || state === 'leftOut' ? 'current' : state);

/** Milliseconds until missing messages are tried again: a brand may store one only after it has announced it. */
const retryDelays = [10_000, 60_000, 600_000];

/**
 * The messages that one wallet has received on one chain type, about certificates that it still owns. Each is read
 * until it is authentic. After that, only its read receipt is looked up. Create it in an injection context.
 *
 * Anybody can send messages whose server is slow or silent. So the list waits only for those of approved brands, and the
 * others are read on the side.
 */
export class Inbox {
  private readonly approvals = inject(ApprovalReader);
  private readonly chainType: ChainType;
  private readonly errorHandler = inject(ErrorHandler);
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly reader = new MessageReader();
  private readonly asideReader = new MessageReader();
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly zerlin = inject(ZerlinService);

  private readonly reading = new BehaviorSubject<MessagesReading>({ status: 'reading' });
  /** Unless it is `current`, messages may be missing from `value`. */
  readonly $reading = this.reading.asObservable();

  /** Of the list of messages, without their contents. */
  private listStatus: Status = 'reading';
  /** The messages that the wallet has by their keys, in the order of the indexing API. */
  private references = new Map<string, Received>();
  /** Those of them that have been read. */
  private readonly messages = new Map<string, EnrichedNotification>();
  private readonly missing = new Map<string, Missing>();
  /** Those that this wallet has opened, on any phone. */
  private receipts = new Set<string>();
  private readonly arrivals = new Subject<void>();
  private hasNews = false;
  private mustPublish = false;
  private nextLoad?: Promise<void>;
  private waitingAside?: string[];
  private retries = 0;
  private nextRetry?: Subscription;
  private isClosed = false;

  constructor(chainType: ChainType) {
    this.chainType = chainType;
    this.arrivals.pipe(auditTime(updateInterval)).subscribe(() => this.hasNews && this.publish());
  }

  get hasFailed(): boolean {
    return this.reading.value.status === 'failed';
  }

  /** Stops the reads that are under way. */
  close(): void {
    this.isClosed = true;
    this.nextRetry?.unsubscribe();
  }

  /** Reads the list again and publishes it. */
  load(): Promise<void> {
    this.mustPublish = true;
    if (this.hasFailed) {
      if (this.listStatus === 'failed') this.listStatus = 'reading';
      for (const [key, state] of this.missing) if (state === 'failed') this.missing.set(key, 'reading');
      this.publish();
    }
    return this.refresh();
  }

  /**
   * Reads the list again, and publishes it if a message has come or gone. Never rejects: a failure is published. Calls
   * during a load share the next one.
   */
  refresh(): Promise<void> {
    return (this.nextLoad ??= runInQueue(this, async () => {
      this.nextLoad = undefined;
      const { mustPublish } = this;
      this.mustPublish = false;
      try {
        await this.update();
      } catch (error) {
        this.listStatus = 'failed';
        this.hasNews = true;
        this.errorHandler.handleError(error);
      }
      if (mustPublish || this.hasNews) this.publish();
      this.retryLater();
    }));
  }

  private retryLater(): void {
    this.nextRetry?.unsubscribe();
    const delay = retryDelays[this.retries];
    if (this.isClosed || !this.missing.size || !delay) return;
    this.nextRetry = timer(delay).subscribe(() => {
      this.retries++;
      void this.refresh();
    });
  }

  /** Publishes the message as read at once. True when its read receipt is on the chain. */
  async markAsRead(tokenId: string, messageId: ZerlinTokenId, network?: Network): Promise<boolean> {
    const message = [...this.messages.values()].find(
      (it) => it.tokenId === tokenId && String(it.id) === String(messageId) && (!network || it.network === network),
    );
    if (!message || message.isRead) return false;
    this.setRead(keyOf(message.network, message.id));
    this.publish();
    const { methods } = await this.zerlin.waitForWallet(message.network);
    return (await methods.markAsRead(message.id)).isTrue;
  }

  private publish(): void {
    this.hasNews = false;
    const isListed = this.listStatus === 'current';
    const status = isListed ? worstOf([...this.missing.values()].map(statusInList)) : this.listStatus;
    const list = [...this.references.keys()].flatMap((key) => this.messages.get(key) ?? []);
    this.reading.next({
      status,
      value: listIfKnown(status, list),
      incomplete: isListed ? this.findIncomplete() : undefined,
    });
  }

  private findIncomplete(): Map<string, Status> {
    const states = new Map<string, Status>();
    for (const [key, state] of this.missing) {
      const { network, tokenId } = this.references.get(key)!;
      const certificate = keyOf(network, tokenId);
      // The page about one certificate waits also for what is read aside.
      const status = state === 'aside' ? 'reading' : statusInList(state);
      states.set(certificate, worstOf([status, states.get(certificate) ?? 'current']));
    }
    return states;
  }

  /** A message that can't be read does not keep the others out. */
  private async update(): Promise<void> {
    const address = await this.zerlin.waitForAddress(walletTimeout);
    const [received, owned, receipts] = await Promise.all([
      this.indexing.getMessages(this.chainType, address),
      this.indexing.getTokens(this.chainType, address),
      this.findReceipts(address),
    ]);
    this.list(received, owned);
    this.receipts = receipts;
    receipts.forEach((key) => this.setRead(key));

    // A doubtful one is read again: the brand's server may have given a wrong reply.
    const wanted = [...this.references].filter(([key]) => !this.messages.get(key)?.isAuthentic).reverse(); // the newest first
    if (wanted.length && this.reading.value.status === 'reading') {
      for (const [key] of wanted) this.expect(key, 'reading');
      this.publish();
    }
    this.reader.startLoad();
    const aside: string[] = [];
    const failures: unknown[] = [];
    const isAwaited = async (key: string, { network, issuer }: Received): Promise<boolean> => {
      const isApproved = await this.approvals.answerOn(network, issuer);
      if (isApproved) return true;
      aside.push(key);
      // While the chain is silent, nobody knows whether the list is complete.
      this.expect(key, isApproved === false ? 'aside' : 'failed');
      return false;
    };
    const reading = from(wanted).pipe(
      mergeMap(async ([key, message]) => ((await isAwaited(key, message)) ? key : '')),
      filter(Boolean),
      mergeMap(async (key) => {
        const error = await this.read(key, this.reader);
        if (!error) return;
        failures.push(error);
        this.setMissing(key, error instanceof NothingToShowError ? 'leftOut' : 'failed');
      }, parallelReads),
    );
    const read = lastValueFrom(reading, { defaultValue: undefined });
    await (wanted.length ? this.sync.holdBackDuring(read) : read);
    if (failures.length) this.errorHandler.handleError(failures[0]);
    this.readAside(aside);
  }

  /** Keeps the messages about owned certificates, and forgets what has gone. */
  private list(received: readonly ProxyMessageRef[], owned: readonly TokenSummary[]): void {
    const issuers = new Map(owned.map(({ network, tokenId, issuer }) => [keyOf(network, tokenId), issuer]));
    const former = this.references;
    this.references = new Map(
      received.flatMap((message) => {
        const issuer = issuers.get(keyOf(message.network, message.tokenId));
        return issuer ? [[keyOf(message.network, message.messageId), { ...message, issuer }]] : [];
      }),
    );
    const gone = [...this.messages.keys(), ...this.missing.keys()].filter((key) => !this.references.has(key));
    for (const key of gone) {
      this.messages.delete(key);
      this.missing.delete(key);
    }
    if ([...this.references.keys()].some((key) => !former.has(key))) this.retries = 0;
    if (gone.length || this.listStatus !== 'current') this.hasNews = true;
    this.listStatus = 'current';
  }

  /** Reads the others in one round after the other. While one runs, only the latest keys wait for the next. */
  private readAside(keys: string[]): void {
    const isWaiting = this.waitingAside;
    this.waitingAside = keys;
    if (isWaiting) return;
    void runInQueue(this.asideReader, async () => {
      const round = this.waitingAside ?? [];
      this.waitingAside = undefined;
      this.asideReader.startLoad();
      const slowIssuers = new Set<string>();
      await mapWithLimit(round, parallelReads, async (key) => {
        const issuer = this.references.get(key)?.issuer;
        if (!issuer) return;
        const startedAt = Date.now();
        const error = slowIssuers.has(issuer) || (await this.read(key, this.asideReader));
        if (error && Date.now() - startedAt > patience) slowIssuers.add(issuer);
        const isOutage = this.missing.get(key) === 'failed' && !(error instanceof NothingToShowError);
        if (error && !isOutage) this.setMissing(key, 'leftOut');
      });
    });
  }

  /** Returns the error if the message is still missing after that. */
  private async read(key: string, reader: MessageReader): Promise<unknown> {
    const reference = this.references.get(key);
    if (this.isClosed || !reference) return undefined;
    await firstValueFrom(timer(0)); // each read signs a request: ten in one task would make scrolling stutter
    try {
      const message = await reader.getMessage(reference);
      if (this.isClosed || !this.references.has(key)) return undefined; // it has gone meanwhile
      const known = this.messages.get(key);
      const isRead = message.isRead || this.receipts.has(key) || !!known?.isRead;
      this.messages.set(key, { ...message, isRead });
      this.setMissing(key);
      if (known?.isAuthentic !== message.isAuthentic) this.tellNews();
      return undefined;
    } catch (error) {
      return this.messages.has(key) ? undefined : error;
    }
  }

  /** A message that was left out stays so while it is tried again. */
  private expect(key: string, state: Missing): void {
    if (!this.messages.has(key) && this.missing.get(key) !== 'leftOut') this.setMissing(key, state);
  }

  private setMissing(key: string, state?: Missing): void {
    if (this.missing.get(key) === state || !this.references.has(key)) return;
    if (state) this.missing.set(key, state);
    else this.missing.delete(key);
    this.tellNews();
  }

  /** The news is published soon. */
  private tellNews(): void {
    this.hasNews = true;
    this.arrivals.next();
  }

  /** What this wallet has read, on any phone. Without an answer, what this phone remembers holds. */
  private async findReceipts(address: string): Promise<Set<string>> {
    const filter = { 'returnValues._receiver': address };
    const receipts = await this.indexing
      .getEvents(this.chainType, 'messageContract', 'MessageRead', filter)
      .catch(() => []);
    return new Set(receipts.map(({ network, returnValues }) => keyOf(network, String(returnValues['_messageId']))));
  }

  /** Replaces the message, so that a component that was given it notices the change. */
  private setRead(key: string): void {
    const message = this.messages.get(key);
    if (message && !message.isRead) this.messages.set(key, { ...message, isRead: true });
  }
}
