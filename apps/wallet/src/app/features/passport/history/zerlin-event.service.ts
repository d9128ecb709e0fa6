import { Injectable } from '@angular/core';
import type { CertificateEventsSummary, ProtocolEventSummary, ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { completedBy, type Answer } from '@zerlinprivate/wallet-shared-components/display';
import { BehaviorSubject, distinctUntilChanged, filter, type Observable } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { readTimeout } from '../../certificates/reading/read-timeout';

/** Undefined when the events could not be read. A certificate without events has empty lists. */
export type CachedEvents = CertificateEventsSummary | undefined;

interface Entry {
  /** Null while there is nothing to show yet. */
  events: BehaviorSubject<CachedEvents | null>;
  latestRead?: Promise<CertificateEventsSummary>;
}

const cacheSize = 20;

/**
 * The histories of the certificates that were opened last, shared by the passport and its dialogs. `wallet` is always
 * that of the certificate's network.
 */
@Injectable({ providedIn: 'root' })
export class ZerlinEventService {
  /** By network and id, the least recently used first. */
  private readonly entries = new Map<string, Entry>();
  /** The owner's answers that the chain has confirmed in this run, by network and event. */
  private readonly answers = new Map<string, Answer>();

  get hasAnswers(): boolean {
    return this.answers.size > 0;
  }

  /** Reads the events unless they are cached or being read, so a call after a failure tries again. */
  fetchAndCacheEvents(
    wallet: ZerlinWallet,
    certificateId: ZerlinTokenId,
    passphrase?: string,
  ): Observable<CachedEvents> {
    const entry = this.use(keyOf(wallet, certificateId));
    if (entry.events.value === undefined) {
      entry.events.next(null);
      this.refreshEvents(wallet, certificateId, passphrase).catch((error: unknown) => console.warn(error));
    }
    return streamOf(entry).pipe(distinctUntilChanged(isSameContent));
  }

  getCachedEvents(wallet: ZerlinWallet, certificateId: ZerlinTokenId): Observable<CachedEvents> | undefined {
    const entry = this.entries.get(keyOf(wallet, certificateId));
    return entry && streamOf(entry);
  }

  /** Does nothing for events that were never fetched. Rejects if the read fails; known events then stay. */
  async refreshEvents(wallet: ZerlinWallet, certificateId: ZerlinTokenId, passphrase?: string): Promise<void> {
    const entry = this.entries.get(keyOf(wallet, certificateId));
    if (!entry) return;
    const read = (entry.latestRead = withTimeout(readTimeout, readEvents(wallet, certificateId, passphrase)));
    try {
      const events = await read;
      events.zerlinEvents = completedBy(entry.events.value?.zerlinEvents ?? [], events.zerlinEvents);
      this.applyAnswers(wallet, events);
      if (entry.latestRead === read || !entry.events.value) entry.events.next(events);
    } catch (error) {
      if (entry.latestRead === read && !entry.events.value) entry.events.next(undefined);
      throw error;
    }
  }

  /** Changes the cached events in place, without emitting. Later reads go by the answer, too. */
  markAsNonPendingInCache(
    wallet: ZerlinWallet,
    certificateId: ZerlinTokenId,
    eventId: ZerlinTokenId,
    answer: Answer,
  ): void {
    this.answers.set(keyOf(wallet, eventId), answer);
    const events = this.entries.get(keyOf(wallet, certificateId))?.events.value;
    if (events) this.applyAnswers(wallet, events);
  }

  /** Nothing makes an event pending again: a node that still lists it so is behind the answer. */
  private applyAnswers(wallet: ZerlinWallet, events: CertificateEventsSummary): void {
    const idOf = ({ zerlinEventId }: ProtocolEventSummary): string => String(zerlinEventId);
    const accepted = new Set(events.zerlinEvents.filter(({ pending }) => !pending).map(idOf)); // by another node
    events.zerlinEvents = events.zerlinEvents.filter((event) => {
      const answer = event.pending && this.answers.get(keyOf(wallet, idOf(event)));
      if (!answer) return true;
      event.pending = false;
      return answer === 'accept' && !accepted.has(idOf(event));
    });
  }

  /** Finds or adds an entry, and evicts the oldest ones that no page is showing. */
  private use(key: string): Entry {
    const entry = this.entries.get(key) ?? { events: new BehaviorSubject<CachedEvents | null>(undefined) };
    this.entries.delete(key);
    for (const [oldKey, { events }] of this.entries) {
      if (this.entries.size >= cacheSize && !events.observed) this.entries.delete(oldKey);
    }
    this.entries.set(key, entry);
    return entry;
  }
}

const keyOf = (wallet: ZerlinWallet, id: ZerlinTokenId): string => `${wallet.configuration.networkName}/${id}`;

const streamOf = ({ events }: Entry): Observable<CachedEvents> => events.pipe(filter((value) => value !== null));

/** A second failure is emitted too, because the caller that retried is waiting for the outcome. */
const isSameContent = (a: CachedEvents, b: CachedEvents): boolean =>
  Boolean(a && b) && JSON.stringify(a) === JSON.stringify(b);

async function readEvents(
  { methods }: ZerlinWallet,
  certificateId: ZerlinTokenId,
  passphrase?: string,
): Promise<CertificateEventsSummary> {
  const query = { events: true, zerlinEvents: environment.features.zerlinEvent };
  const { events } = await methods.getCertificate(certificateId, passphrase, query);
  if (!events) throw new Error(`The events of certificate ${certificateId} could not be read`);
  return events;
}
