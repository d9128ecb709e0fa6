import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { BehaviorSubject, Subject, auditTime } from 'rxjs';
import type { ProxyMessageRef, TokenSummary } from '../certificates/indexing/indexing-records';
import { keyOf, type EnrichedNotification } from './enriched-notification';
import { listIfKnown, worstOf, type MessagesReading, type Status } from './messages-reading';

/** Milliseconds between two publications while messages arrive: each redraws the lists. */
const updateInterval = 500;

/** A message as the indexing API lists it, with the issuer of its certificate. */
export type Received = ProxyMessageRef & { issuer: string };

/** Why a message is missing. Strangers' are read `aside`, as no list waits for them. One `leftOut` can't be read. */
export type Missing = 'reading' | 'failed' | 'aside' | 'leftOut';

/** What a missing message means for the list of all messages, and for the page about its certificate. */
const statusOf: Readonly<Record<Missing, { inList: Status; inThread: Status }>> = {
  reading: { inList: 'reading', inThread: 'reading' },
  failed: { inList: 'failed', inThread: 'failed' },
  aside: { inList: 'current', inThread: 'reading' },
  leftOut: { inList: 'current', inThread: 'current' },
};

/**
 * The messages that a wallet has received, by their keys: what was read of them, and why the others are missing.
 * Publishes itself when a message has come, gone or been read, or is missing for another reason.
 */
export class ReceivedMessages {
  /** In the order of the indexing API. */
  private references = new Map<string, Received>();
  private readonly messages = new Map<string, EnrichedNotification>();
  private readonly missing = new Map<string, Missing>();
  private receipts: ReadonlySet<string> = new Set();
  private listStatus: Status = 'reading';

  private readonly published = new BehaviorSubject<MessagesReading>({ status: 'reading' });
  private readonly changes = new Subject<void>();
  private hasChanged = false;

  /** Unless it is `current`, messages may be missing from `value`. */
  readonly $reading = this.published.asObservable();

  constructor() {
    this.changes.pipe(auditTime(updateInterval)).subscribe(() => this.publishChanges());
  }

  get hasFailed(): boolean {
    return this.published.value.status === 'failed';
  }

  get isIncomplete(): boolean {
    return this.missing.size > 0;
  }

  /** Undefined for a message that has gone, or whose certificate has. */
  get(key: string): Received | undefined {
    return this.references.get(key);
  }

  has(key: string): boolean {
    return this.messages.has(key);
  }

  /** The newest first. A doubtful one is read again: the brand's server may have given a wrong reply. */
  wanted(): string[] {
    return [...this.references.keys()].filter((key) => !this.messages.get(key)?.isAuthentic).reverse();
  }

  /**
   * Keeps those about owned certificates. One that was listed before goes only with its certificate, as one of the machines
   * behind the API's address can be behind. `receipts` has the keys of those that were opened. True if one is new.
   */
  update(received: readonly ProxyMessageRef[], owned: readonly TokenSummary[], receipts: ReadonlySet<string>): boolean {
    const issuers = new Map(owned.map(({ network, tokenId, issuer }) => [keyOf(network, tokenId), issuer]));
    const former = this.references;
    this.references = new Map(
      [...former.values(), ...received].flatMap((message) => {
        const issuer = issuers.get(keyOf(message.network, message.tokenId));
        return issuer ? [[keyOf(message.network, message.messageId), { ...message, issuer }]] : [];
      }),
    );
    this.receipts = receipts;
    receipts.forEach((key) => this.setRead(key));

    const gone = [...former.keys()].filter((key) => !this.references.has(key));
    for (const key of gone) {
      this.messages.delete(key);
      this.missing.delete(key);
    }
    if (gone.length) this.change();
    this.setListStatus('current');
    const news = [...this.references.keys()].filter((key) => !former.has(key));
    // Pages that are still loading, or say that they could not, wait for all of them.
    const { status } = this.published.value;
    if (status !== 'current') for (const key of news) this.expect(key, status);
    return news.length > 0;
  }

  setListStatus(status: Status): void {
    if (this.listStatus === status) return;
    this.listStatus = status;
    this.change();
  }

  /** Does nothing for a message that has gone meanwhile. */
  add(key: string, message: EnrichedNotification): void {
    if (!this.references.has(key)) return;
    const known = this.messages.get(key);
    const isRead = message.isRead || this.receipts.has(key) || !!known?.isRead;
    this.messages.set(key, { ...message, isRead });
    this.missing.delete(key);
    if (known?.isAuthentic !== message.isAuthentic || known.isRead !== isRead) this.change();
  }

  /** Says why a message is missing, unless an earlier reading of it is there. */
  miss(key: string, reason: Missing): void {
    if (!this.references.has(key) || this.messages.has(key) || this.missing.get(key) === reason) return;
    this.missing.set(key, reason);
    this.change();
  }

  /** Call it before a message is read. One that was left out stays so meanwhile. */
  expect(key: string, reason: Missing): void {
    if (this.missing.get(key) !== 'leftOut') this.miss(key, reason);
  }

  /** Call it when a message that is read aside can't be read: it is then left out. */
  giveUp(key: string): void {
    if (this.missing.get(key) === 'aside') this.miss(key, 'leftOut');
  }

  /** Call it before another try, so that pages show at once that failed messages are being read again. */
  markFailedAsReading(): void {
    if (this.listStatus === 'failed') this.setListStatus('reading');
    for (const [key, reason] of this.missing) if (reason === 'failed') this.miss(key, 'reading');
    this.publishChanges();
  }

  /** Publishes the message as read at once, and gives it. Undefined if it was marked already. */
  markAsRead(tokenId: string, messageId: ZerlinTokenId, network?: Network): EnrichedNotification | undefined {
    const message = [...this.messages.values()].find(
      (it) => it.tokenId === tokenId && String(it.id) === String(messageId) && (!network || it.network === network),
    );
    if (!message || message.isRead) return undefined;
    this.setRead(keyOf(message.network, message.id));
    this.publish();
    return message;
  }

  /** Publishes what has changed at once, without the usual delay. */
  publishChanges(): void {
    if (this.hasChanged) this.publish();
  }

  private publish(): void {
    this.hasChanged = false;
    this.published.next(this.snapshot());
  }

  private change(): void {
    this.hasChanged = true;
    this.changes.next();
  }

  private snapshot(): MessagesReading {
    const list = [...this.references.keys()].flatMap((key) => this.messages.get(key) ?? []);
    if (this.listStatus !== 'current') return { status: this.listStatus, value: listIfKnown(this.listStatus, list) };
    const status = worstOf([...this.missing.values()].map((reason) => statusOf[reason].inList));
    const missing = [...this.missing].map(([key, reason]) => {
      const { network, tokenId } = this.references.get(key)!;
      return { network, tokenId: String(tokenId), status: statusOf[reason].inThread };
    });
    return { status, value: listIfKnown(status, list), missing };
  }

  /** Replaces the message, so that a component that was given it notices the change. */
  private setRead(key: string): void {
    const message = this.messages.get(key);
    if (!message || message.isRead) return;
    this.messages.set(key, { ...message, isRead: true });
    this.change();
  }
}
