import { DestroyRef, ErrorHandler, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { mapWithLimit, runInQueue } from '@zerlin/zerlinjs/promise';
import { filter, firstValueFrom, from, lastValueFrom, mergeMap, timer, type Subscription } from 'rxjs';
import type { ChainType } from '../../../config/chain-types';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import { ApprovalReader } from '../certificates/brands/approval-reader';
import type { TokenSummary } from '../certificates/indexing/indexing-records';
import { ZerlinBlockchainProxyService } from '../certificates/indexing/zerlin-blockchain-proxy.service';
import { OwnedCertificatesService } from '../certificates/owned/owned-certificates.service';
import { ZerlinBlockchainSyncService } from '../certificates/owned/zerlin-blockchain-sync.service';
import { keyOf } from './enriched-notification';
import { MessageReader, NothingToShowError } from './message-reader';
import { ReceivedMessages, type Missing } from './received-messages';

type Lists = Parameters<ReceivedMessages['update']>;

/** Each message takes several requests, to the node and to its brand. */
const parallelReads = 10;

/** Milliseconds until missing messages are tried again: a brand may store one only after it has announced it. */
const retryDelays = [10_000, 60_000, 600_000];

/**
 * The messages that one wallet has received on one chain type, about certificates that it still owns. Each is read
 * until it is authentic. After that, only its read receipt is looked up. Create it in an injection context.
 *
 * Anybody can send messages whose server never answers. So a load waits only for those of approved brands, and the others
 * are read aside.
 */
export class Inbox {
  private readonly approvals = inject(ApprovalReader);
  private readonly certificates = inject(OwnedCertificatesService);
  private readonly chainType: ChainType;
  private readonly errorHandler = inject(ErrorHandler);
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly reader = new MessageReader();
  private readonly readerAside = new MessageReader();
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly zerlin = inject(ZerlinService);

  private readonly messages = new ReceivedMessages();
  readonly $reading = this.messages.$reading;

  /** The owned certificates, as they were last listed. */
  private owned: readonly TokenSummary[] = [];
  private nextLoad?: Promise<void>;
  /** The keys for the next round of reads aside, if one is waiting. */
  private nextAside?: string[];
  private nextRetry?: Subscription;
  private retries = 0;
  private isClosed = false;

  constructor(chainType: ChainType) {
    this.chainType = chainType;
    inject(DestroyRef).onDestroy(() => this.close());
  }

  get hasFailed(): boolean {
    return this.messages.hasFailed;
  }

  /** Stops the reads that are under way. */
  close(): void {
    this.isClosed = true;
    this.nextRetry?.unsubscribe();
  }

  /** Reads the list again. Meanwhile, what has failed counts as being read. */
  load(): Promise<void> {
    this.messages.markFailedAsReading();
    return this.refresh();
  }

  /** Reads the list again. Never rejects: a failure is published. Calls during a load share the next one. */
  refresh(): Promise<void> {
    return (this.nextLoad ??= runInQueue(this, async () => {
      this.nextLoad = undefined;
      try {
        this.update(await this.readLists());
        await this.readMessages('failed');
      } catch (error) {
        this.messages.setListStatus('failed');
        this.errorHandler.handleError(error);
      }
      this.messages.publishChanges();
      this.retryLater();
    }));
  }

  /** Reads the list again although nobody has asked for it. A failure is not published, and no load waits for the answer. */
  async recheck(): Promise<void> {
    const { owned } = this;
    try {
      const lists = await this.readLists(owned);
      await runInQueue(this, async () => {
        const outage = this.hasFailed ? 'failed' : 'leftOut';
        if (owned !== this.owned || !this.update(lists)) return; // a load was faster, or nothing is new
        await this.readMessages(outage);
        this.messages.publishChanges();
        this.retryLater();
      });
    } catch (error) {
      console.warn('The messages were not rechecked', error);
    }
  }

  /** Publishes the message as read at once. True when its read receipt is on the chain. */
  async markAsRead(tokenId: string, messageId: ZerlinTokenId, network?: Network): Promise<boolean> {
    const message = this.messages.markAsRead(tokenId, messageId, network);
    if (!message) return false;
    const { methods } = await this.zerlin.waitForWallet(message.network);
    return (await methods.markAsRead(message.id)).isTrue;
  }

  private retryLater(): void {
    this.nextRetry?.unsubscribe();
    const delay = retryDelays[this.retries];
    if (this.isClosed || !this.messages.isIncomplete || !delay) return;
    this.nextRetry = timer(delay).subscribe(() => {
      this.retries++;
      void this.refresh();
    });
  }

  /** For a recheck, `known` are the certificates that were owned until now. */
  private async readLists(known?: readonly TokenSummary[]): Promise<Lists> {
    const { certificates, chainType } = this;
    const address = await this.zerlin.waitForAddress(walletTimeout);
    return Promise.all([
      this.indexing.getMessages(chainType, address),
      known ? certificates.recheck(chainType, address, known) : certificates.getTokens(chainType, address),
      this.findReceipts(address),
    ]);
  }

  /** True if a message is new. */
  private update(lists: Lists): boolean {
    this.owned = lists[1];
    const hasNews = this.messages.update(...lists);
    if (hasNews) this.retries = 0;
    return hasNews;
  }

  /** A message that can't be read does not keep the others out. An outage leaves it `missing` for that reason. */
  private async readMessages(outage: Missing): Promise<void> {
    this.reader.startLoad();
    const wanted = this.messages.wanted();
    const approved = new Set<string>();
    const failures: unknown[] = [];
    const $reads = from(wanted).pipe(
      mergeMap(async (key) => {
        if (await this.isFromApprovedBrand(key, outage)) approved.add(key);
        return key;
      }),
      filter((key) => approved.has(key)),
      mergeMap(async (key) => {
        const error = await this.read(key, this.reader);
        if (!error || this.messages.has(key)) return;
        failures.push(error);
        this.messages.miss(key, error instanceof NothingToShowError ? 'leftOut' : outage);
      }, parallelReads),
    );
    const reads = lastValueFrom($reads, { defaultValue: undefined });
    await (wanted.length ? this.sync.holdBackDuring(reads) : reads);
    if (failures.length) this.errorHandler.handleError(failures[0]);
    this.readAside(wanted.filter((key) => !approved.has(key)));
  }

  private async isFromApprovedBrand(key: string, outage: Missing): Promise<boolean> {
    const { network, issuer } = this.messages.get(key)!;
    const isApproved = await this.approvals.answerOn(network, issuer);
    // While the chain is silent, nobody knows whether the list is complete.
    if (!isApproved) this.messages.expect(key, isApproved === undefined ? outage : 'aside');
    return !!isApproved;
  }

  /** One round runs after the other. While one does, only the latest keys wait for the next. */
  private readAside(keys: string[]): void {
    const isWaiting = !!this.nextAside;
    this.nextAside = keys;
    if (isWaiting) return;
    void runInQueue(this.readerAside, async () => {
      const round = this.nextAside!;
      this.nextAside = undefined;
      this.readerAside.startLoad();
      await mapWithLimit(round, parallelReads, async (key) => {
        if (await this.read(key, this.readerAside)) this.messages.giveUp(key);
      });
    });
  }

  /** Returns the error, if there is one. */
  private async read(key: string, reader: MessageReader): Promise<unknown> {
    const reference = this.messages.get(key);
    if (this.isClosed || !reference) return undefined;
    await firstValueFrom(timer(0)); // each read signs a request: ten in one task would make scrolling stutter
    try {
      this.messages.add(key, await reader.getMessage(reference));
      return undefined;
    } catch (error) {
      return error;
    }
  }

  /** What this wallet has read, on any phone. Without an answer, what this phone remembers holds. */
  private async findReceipts(address: string): Promise<Set<string>> {
    const filter = { 'returnValues._receiver': address };
    const receipts = await this.indexing
      .getEvents(this.chainType, 'messageContract', 'MessageRead', filter)
      .catch(() => []);
    return new Set(receipts.map(({ network, returnValues }) => keyOf(network, String(returnValues['_messageId']))));
  }
}
