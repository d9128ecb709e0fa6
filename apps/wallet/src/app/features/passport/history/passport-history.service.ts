import { Injectable, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { CertificateEventsSummary, ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { answerIn, isUnread, type Answer } from '@zerlinprivate/wallet-shared-components/display';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/confirmation';
import { ToasterService, lateFailures } from '@zerlinprivate/wallet-shared-components/frame';
import { EMPTY, debounceTime, filter, firstValueFrom, map, merge, race, switchMap, timer } from 'rxjs';
import { singleFlight } from '../../../core/helpers/single-flight';
import { reconnections } from '../../../core/native/app-resume';
import { messageOfFailure } from '../../../core/platform/failures';
import { ZerlinEventService } from './zerlin-event.service';
import { PassportService } from '../passport.service';

/** Milliseconds for which a tap on the history waits for the events. */
const eventsTimeout = 15_000;

/** Milliseconds after which the history opens with the known events, though they are still being read again. */
const renewalTime = 4000;

export interface EventAnswer {
  answer: Answer;
  /** Whether the chain has confirmed the answer. Until then it is on its way. */
  isConfirmed: boolean;
}

export type EventAnswers = Pick<PassportHistoryService, 'answerEvent' | 'answerTo'>;

/** A passport's transfers and events, and the owner's answers to the brand's events. */
@Injectable()
export class PassportHistoryService {
  private readonly eventCache = inject(ZerlinEventService);
  private readonly passport = inject(PassportService);
  private readonly toaster = inject(ToasterService);

  private readonly pendingCount = signal<number | undefined>(undefined);
  /** The events as they were read last. */
  readonly latest = signal<CertificateEventsSummary | undefined>(undefined);
  private readonly sentAnswers = signal<ReadonlyMap<string, EventAnswer | undefined>>(new Map());
  /** The latest `refreshIfStale`, which `getEvents` waits for. */
  private updating = Promise.resolve();

  /** How many of the brand's events wait for this wallet's answer. Nobody but the owner is shown them. */
  readonly pendingEventsLength = computed(() => {
    if (!this.passport.certificate()?.owner?.isOwner) return 0;
    const [count = 0, events] = [this.pendingCount(), this.latest()];
    // After an answer, count the events themselves: the node's count can be behind.
    return events && this.eventCache.hasAnswers ? pendingIn(events) : count;
  });

  constructor() {
    // The owner may have answered on another phone, or an answer of this one have been confirmed late.
    // An event can be unreadable for good, so the passport's own reads, which may go on, don't ask for it again.
    const $connected = reconnections();
    const $return = this.passport.$isOnScreen.pipe(switchMap((isOnScreen) => (isOnScreen ? $connected : EMPTY)));
    const $cutOff = $return.pipe(
      debounceTime(lateFailures),
      filter(() => this.isIncomplete()),
    );
    merge(
      this.passport.$certificateRead.pipe(map(() => false)),
      merge($return, $cutOff).pipe(map(() => this.isIncomplete())),
    )
      .pipe(takeUntilDestroyed())
      .subscribe((force) => this.update({ force }));
  }

  /** Reads again what could not be read, but does not wait long for it. Rejects if nothing is known. */
  getEvents(): Promise<CertificateEventsSummary> {
    return withTimeout(eventsTimeout, this.currentEvents());
  }

  /** The owner's answer to an event, sent from this page or any other phone. Undefined again once it has failed. */
  answerTo(eventId: ZerlinTokenId): EventAnswer | undefined {
    const sent = this.sentAnswers().get(String(eventId));
    const events = this.latest();
    if (sent || !events) return sent;
    const answer = answerIn(events, eventId);
    return answer && { answer, isConfirmed: true };
  }

  /**
   * Resolves with whether the chain has confirmed the answer, and tells the user of a failure. Does nothing for an event
   * whose answer is on its way.
   */
  async answerEvent(answer: Answer, eventId: ZerlinTokenId): Promise<boolean> {
    if (this.answerTo(eventId)) return false;
    this.keepAnswer(eventId, { answer, isConfirmed: false });
    try {
      await untilConfirmed(this.send(answer, eventId));
      return true;
    } catch (error) {
      console.warn('The event was not answered', error);
      this.update({ force: true });
      await withTimeout(eventsTimeout, this.updating).catch(() => undefined);
      this.keepAnswer(eventId, undefined);
      if (this.answerTo(eventId)?.answer === answer) return true;
      if (isUnconfirmed(error)) this.toaster.alert({ message: 'CertificateEvents.unconfirmed' });
      else this.toaster.toastMessage(messageOfFailure(error));
      return false;
    }
  }

  private keepAnswer(eventId: ZerlinTokenId, answer: EventAnswer | undefined): void {
    this.sentAnswers.update((answers) => new Map(answers).set(String(eventId), answer));
  }

  /** After a timeout, another tap waits for the transaction that is under way, and sends no second one. */
  private readonly send = singleFlight(
    (answer: Answer, eventId: ZerlinTokenId) =>
      this.passport.withWallet(async (wallet, { certificateId }) => {
        await (answer === 'accept' ? wallet.methods.acceptZerlinEvent : wallet.methods.refuseZerlinEvent)(eventId);
        this.keepAnswer(eventId, { answer, isConfirmed: true });
        this.eventCache.markAsNonPendingInCache(wallet, certificateId, eventId, answer);
        this.update({ force: true });
      }),
    (answer, eventId) => `${eventId} ${answer}`,
  );

  private async currentEvents(): Promise<CertificateEventsSummary> {
    await firstValueFrom(race(this.renew(), timer(renewalTime)));
    return this.cachedEvents();
  }

  private async renew(): Promise<void> {
    await this.updating;
    // After a claim the cached history lacks the transfer to this wallet.
    if (!this.endsWithOwner(await this.cachedEvents()) || this.isIncomplete()) this.update({ force: true });
    await this.updating;
  }

  private isIncomplete(): boolean {
    return !!this.latest()?.zerlinEvents.some(isUnread);
  }

  private endsWithOwner({ transfer }: CertificateEventsSummary): boolean {
    const [receiver, owner] = [transfer.at(-1)?.returnValues['_to'], this.passport.certificate()?.owner?.address];
    return isSameAddress(String(receiver), String(owner)); // the indexing API writes addresses its own way
  }

  private update({ force = false } = {}): void {
    this.updating = this.refreshIfStale(force).catch((error: unknown) => console.warn('History not updated', error));
  }

  /** The cache outlives the page. It is stale if it misses a pending event or the transfer to the present owner. */
  private refreshIfStale(force: boolean): Promise<void> {
    return this.withReader(async (wallet, certificateId, passphrase) => {
      const [events] = await Promise.all([this.cachedEvents(), this.fetchPendingEventsLength()]);
      const isCurrent = pendingIn(events) === this.pendingCount() && this.endsWithOwner(events);
      if (!force && isCurrent) return;
      await this.eventCache.refreshEvents(wallet, certificateId, passphrase);
      await this.cachedEvents();
    });
  }

  private async fetchPendingEventsLength(): Promise<void> {
    const count = await this.passport.withWallet(({ contracts }, { certificateId }) =>
      contracts.eventContract?.methods.pendingEventsLength(certificateId).call(),
    );
    this.pendingCount.set(Number(count ?? 0));
  }

  /** An owner reads with the wallet's own key: the claim has used up the link's passphrase. */
  private withReader<T>(
    read: (wallet: ZerlinWallet, certificateId: string, passphrase?: string) => Promise<T>,
  ): Promise<T> {
    const isOwner = this.passport.certificate()?.owner?.isOwner;
    return this.passport.withWallet((wallet, { certificateId, passphrase }) =>
      read(wallet, certificateId, isOwner ? undefined : passphrase),
    );
  }

  private async cachedEvents(): Promise<CertificateEventsSummary> {
    const events = await this.withReader((...reader) => firstValueFrom(this.eventCache.fetchAndCacheEvents(...reader)));
    if (!events) throw new Error('The history could not be read');
    this.latest.set(events);
    return events;
  }
}

const pendingIn = ({ zerlinEvents }: CertificateEventsSummary): number =>
  zerlinEvents.filter(({ pending }) => pending).length;
