import { ErrorHandler, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { mapWithLimit, runInQueue } from '@zerlin/zerlinjs/promise';
import { BehaviorSubject, firstValueFrom, timer } from 'rxjs';
import type { ChainType } from '../../../config/chain-types';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import type { Reading } from '../certificates/held-certificate';
import { ZerlinBlockchainProxyService } from '../certificates/zerlin-blockchain-proxy.service';
import { ZerlinBlockchainSyncService } from '../certificates/zerlin-blockchain-sync.service';
import { keyOf, type EnrichedNotification } from './enriched-notification';
import { MessageReader } from './message-reader';

/** Each message takes several requests, to the node and to its brand. */
const parallelReads = 10;

/** While a long list loads, it is published each time that this many more messages have come. */
const messagesPerUpdate = 20;

type Status = Reading<unknown>['status'];

/**
 * The messages that one wallet has received on one chain type, about certificates that it still owns. Each is read
 * until it is authentic. After that, only its read receipt is looked up. Create it in an injection context.
 */
export class Inbox {
  private readonly chainType: ChainType;
  private readonly errorHandler = inject(ErrorHandler);
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly reader = new MessageReader();
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly zerlin = inject(ZerlinService);

  private readonly reading = new BehaviorSubject<Reading<EnrichedNotification[]>>({ status: 'reading' });
  /** Unless it is `current`, messages may be missing from `value`. */
  readonly $reading = this.reading.asObservable();

  /** The messages that the wallet has, in the order of the indexing API. */
  private keys: string[] = [];
  /** Those of them that have been read. */
  private messages = new Map<string, EnrichedNotification>();
  private countAtLastRefresh = 0;
  private mustPublish = false;
  private nextLoad?: Promise<void>;
  private isClosed = false;

  constructor(chainType: ChainType) {
    this.chainType = chainType;
  }

  get hasFailed(): boolean {
    return this.reading.value.status === 'failed';
  }

  /** Stops a load that is under way. */
  close(): void {
    this.isClosed = true;
  }

  /** Reads the list again and publishes it. */
  load(): Promise<void> {
    this.mustPublish = true;
    if (this.hasFailed) this.reading.next({ ...this.reading.value, status: 'reading' });
    return this.refresh();
  }

  /**
   * Reads the list again, and publishes it if there are more messages than at the last refresh or if one has gone.
   * Never rejects: a failure is published. Calls during a load share the next one.
   */
  refresh(): Promise<void> {
    return (this.nextLoad ??= runInQueue(this, async () => {
      this.nextLoad = undefined;
      const { mustPublish } = this;
      this.mustPublish = false;
      let status: Status = 'current';
      try {
        await this.update();
      } catch (error) {
        status = 'failed';
        this.errorHandler.handleError(error);
      }
      if (mustPublish || status !== this.reading.value.status || this.hasNews()) this.publish(status);
      if (!mustPublish && status === 'current') this.countAtLastRefresh = this.messages.size;
    }));
  }

  /** Publishes the message as read at once. True when its read receipt is on the chain. */
  async markAsRead(tokenId: string, messageId: ZerlinTokenId, network?: Network): Promise<boolean> {
    const message = [...this.messages.values()].find(
      (it) => it.tokenId === tokenId && String(it.id) === String(messageId) && (!network || it.network === network),
    );
    if (!message || message.isRead) return false;
    this.setRead(keyOf(message.network, message.id));
    this.publish(this.reading.value.status);
    const { methods } = await this.zerlin.waitForWallet(message.network);
    return (await methods.markAsRead(message.id)).isTrue;
  }

  private publish(status: Status): void {
    const list = this.keys.flatMap((key) => this.messages.get(key) ?? []);
    // Nothing read yet does not mean that there is nothing.
    this.reading.next({ status, value: list.length || status === 'current' ? list : undefined });
  }

  private hasNews(): boolean {
    const published = this.reading.value.value ?? [];
    const hasLostOne = published.some(({ network, id }) => !this.messages.has(keyOf(network, id)));
    // Loads and failed refreshes publish too, so the list can be shorter than it was at the last refresh.
    return hasLostOne || this.messages.size > Math.min(this.countAtLastRefresh, published.length);
  }

  /** A message that can't be read does not keep the others out: the update fails after them. */
  private async update(): Promise<void> {
    const address = await this.zerlin.waitForAddress(walletTimeout);
    const [received, owned, receipts] = await Promise.all([
      this.indexing.getMessages(this.chainType, address),
      this.indexing.getTokens(this.chainType, address),
      this.findReceipts(address),
    ]);
    const ownedKeys = new Set(owned.map(({ network, tokenId }) => keyOf(network, tokenId)));
    const references = new Map(
      received
        .filter(({ network, tokenId }) => ownedKeys.has(keyOf(network, tokenId)))
        .map((reference) => [keyOf(reference.network, reference.messageId), reference]),
    );
    this.keys = [...references.keys()];
    this.messages = new Map([...this.messages].filter(([key]) => references.has(key)));

    this.reader.startLoad();
    const failures: unknown[] = [];
    // A doubtful one is read again: the brand's server may have given a wrong reply.
    const wanted = [...references].filter(([key]) => !this.messages.get(key)?.isAuthentic).reverse(); // the newest first
    const reading = mapWithLimit(wanted, parallelReads, async ([key, reference]) => {
      if (this.isClosed) return;
      await firstValueFrom(timer(0)); // each read signs a request: ten in one task would make scrolling stutter
      try {
        const message = await this.reader.getMessage(reference);
        const isRead = message.isRead || receipts.has(key) || !!this.messages.get(key)?.isRead;
        this.messages.set(key, { ...message, isRead });
        if (this.messages.size % messagesPerUpdate === 0) this.publishProgress();
      } catch (error) {
        if (!this.messages.has(key)) failures.push(error);
      }
    });
    await (wanted.length ? this.sync.holdBackDuring(reading) : reading);
    receipts.forEach((key) => this.setRead(key));
    if (failures.length) throw failures[0];
  }

  private publishProgress(): void {
    if (this.reading.value.status === 'reading') this.publish('reading');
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
