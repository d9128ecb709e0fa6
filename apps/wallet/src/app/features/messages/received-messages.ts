import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { Subject } from 'rxjs';
import type { ProxyMessageRef, TokenSummary } from '../certificates/indexing-records';
import { keyOf, type EnrichedNotification } from './enriched-notification';
import { listIfKnown, worstOf, type MessagesReading, type Status } from './messages-reading';

/** A message as the indexing API lists it, with the issuer of its certificate. */
export type Received = ProxyMessageRef & { issuer: string };

/**
 * Why a message is not shown. The list does not wait for one that is read `aside`, and does not speak of one that is
 * `leftOut`, as nobody can deliver it.
 */
export type Missing = 'reading' | 'failed' | 'aside' | 'leftOut';

/** The messages that a wallet has received, by their keys: what was read of them, and why the others are missing. */
export class ReceivedMessages {
  /** In the order of the indexing API. */
  private references = new Map<string, Received>();
  private readonly messages = new Map<string, EnrichedNotification>();
  private readonly missing = new Map<string, Missing>();
  private receipts: ReadonlySet<string> = new Set();
  private listStatus: Status = 'reading';
  private readonly changes = new Subject<void>();

  /** Emits when a message has come or gone, or is missing for another reason. */
  readonly $changes = this.changes.asObservable();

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

  /** Keeps those about owned certificates. `receipts` has the keys of those that were opened. True if one is new. */
  update(received: readonly ProxyMessageRef[], owned: readonly TokenSummary[], receipts: ReadonlySet<string>): boolean {
    const issuers = new Map(owned.map(({ network, tokenId, issuer }) => [keyOf(network, tokenId), issuer]));
    const former = this.references;
    this.references = new Map(
      received.flatMap((message) => {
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
    if (gone.length) this.changes.next();
    this.setListStatus('current');
    return [...this.references.keys()].some((key) => !former.has(key));
  }

  setListStatus(status: Status): void {
    if (this.listStatus === status) return;
    this.listStatus = status;
    this.changes.next();
  }

  /** Does nothing for a message that has gone meanwhile. */
  add(key: string, message: EnrichedNotification): void {
    if (!this.references.has(key)) return;
    const known = this.messages.get(key);
    const isRead = message.isRead || this.receipts.has(key) || !!known?.isRead;
    this.messages.set(key, { ...message, isRead });
    this.missing.delete(key);
    if (known?.isAuthentic !== message.isAuthentic) this.changes.next();
  }

  /** Says why a message is missing, unless an earlier reading of it is there. */
  miss(key: string, reason: Missing): void {
    if (!this.references.has(key) || this.messages.has(key) || this.missing.get(key) === reason) return;
    this.missing.set(key, reason);
    this.changes.next();
  }

  /** Before a try. One that was left out stays so meanwhile. */
  expect(key: string, reason: Missing): void {
    if (this.missing.get(key) !== 'leftOut') this.miss(key, reason);
  }

  /** After a try aside. */
  giveUp(key: string): void {
    if (this.missing.get(key) === 'aside') this.miss(key, 'leftOut');
  }

  /** Another try has begun for all that has failed. */
  expectFailed(): void {
    if (this.listStatus === 'failed') this.setListStatus('reading');
    for (const [key, reason] of this.missing) if (reason === 'failed') this.miss(key, 'reading');
  }

  /** Gives the message, unless it is marked already. */
  markAsRead(tokenId: string, messageId: ZerlinTokenId, network?: Network): EnrichedNotification | undefined {
    const message = [...this.messages.values()].find(
      (it) => it.tokenId === tokenId && String(it.id) === String(messageId) && (!network || it.network === network),
    );
    if (!message || message.isRead) return undefined;
    this.setRead(keyOf(message.network, message.id));
    return message;
  }

  reading(): MessagesReading {
    const isListed = this.listStatus === 'current';
    const status = isListed ? worstOf([...this.missing.values()].map(statusInList)) : this.listStatus;
    const list = [...this.references.keys()].flatMap((key) => this.messages.get(key) ?? []);
    return { status, value: listIfKnown(status, list), incomplete: isListed ? this.findIncomplete() : undefined };
  }

  private findIncomplete(): Map<string, Status> {
    const states = new Map<string, Status>();
    for (const [key, reason] of this.missing) {
      const { network, tokenId } = this.references.get(key)!;
      const certificate = keyOf(network, tokenId);
      // The page about one certificate waits also for what is read aside.
      const status = reason === 'aside' ? 'reading' : statusInList(reason);
      states.set(certificate, worstOf([status, states.get(certificate) ?? 'current']));
    }
    return states;
  }

  /** Replaces the message, so that a component that was given it notices the change. */
  private setRead(key: string): void {
    const message = this.messages.get(key);
    if (message && !message.isRead) this.messages.set(key, { ...message, isRead: true });
  }
}

const statusInList = (reason: Missing): Status => (reason === 'aside' || reason === 'leftOut' ? 'current' : reason);
