import { Injectable, computed, inject, signal, type Signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ProofCheckResult } from '@zerlin/zerlinjs';
import { askAhead, withTimeout } from '@zerlin/zerlinjs/promise';
import { brandAuthenticityOf } from '@zerlinprivate/wallet-shared-components/display';
import {
  EMPTY,
  Subject,
  catchError,
  concat,
  defer,
  firstValueFrom,
  merge,
  of,
  switchMap,
  tap,
  type Observable,
  type ObservableInput,
} from 'rxjs';
import { isOutage } from '../../core/platform/failures';
import { readTimeout } from '../certificates/reading/read-timeout';
import { tokenIdOf } from '../certificates/reading/token-id-of';
import { LabelService, type LabelDescription } from './label.service';
import { MissingStolenService, lossNoticeOf, type LostStatus } from './missing-stolen.service';
import { PassportService } from './passport.service';

type Part = 'labels' | 'lostStatus' | 'transparency';

/** What a passport shows beside its certificate. The parts are read independently, so that each fails alone. */
@Injectable()
export class PassportDetailsService {
  private readonly labelService = inject(LabelService);
  private readonly missingStolen = inject(MissingStolenService);
  private readonly passport = inject(PassportService);

  private readonly unread = signal<ReadonlySet<Part>>(new Set());
  /** The parts that could not be read when they were last asked for. They still show what they did before. */
  readonly unreadParts = this.unread.asReadonly();

  /** By the titles under which the brand lists them. */
  private readonly knownLabels = new Map<string, LabelDescription>();
  readonly labels = toSignal(
    this.passport.$certificateRead.pipe(switchMap(() => this.readPart('labels', () => this.readLabels()))),
  );
  private readonly proofDoubted = new Subject<void>();
  /** The verdict on a proof link, or null if it could not be checked. A verdict stays until there is a newer one. */
  readonly proof: Signal<ProofCheckResult | null | undefined> = toSignal(
    merge(this.passport.$certificateRead, this.proofDoubted).pipe(
      switchMap(() => concat(this.proof() ? EMPTY : of(undefined), this.checkProof())),
    ),
  );

  private readonly knownLostStatus = signal<LostStatus | undefined>(undefined);
  /** Counts the reads: only the latest one may change the status. */
  private latestLostStatus = 0;

  /** What the chain last said. Undefined until it has answered. */
  readonly lostStatus = this.knownLostStatus.asReadonly();
  readonly isMissing = computed(() => this.lostStatus()?.isMissing);
  /** The key of the warning that the product was declared lost or stolen. */
  readonly lossNotice = computed(() => lossNoticeOf(this.lostStatus()));

  constructor() {
    this.passport.$certificateRead.pipe(takeUntilDestroyed()).subscribe(() => void this.readLostStatus());
  }

  /** For a status that the chain has just confirmed. It also drops a read that is under way. */
  setMissing(isMissing: boolean): void {
    this.latestLostStatus++;
    this.knownLostStatus.update((status) => ({ isStolen: false, ...status, isMissing }));
  }

  /** Asks the chain again. Resolves with undefined if it does not answer; `lostStatus` then keeps its value. */
  async readLostStatus(answer = this.askForLostStatus()): Promise<LostStatus | undefined> {
    const read = ++this.latestLostStatus;
    const status = await answer.catch((error: unknown) => void console.warn('The missing status was not read', error));
    if (read === this.latestLostStatus) {
      this.markAsUnread('lostStatus', !status);
      if (status) this.knownLostStatus.set(status);
    }
    return status;
  }

  /** What is asked ahead does not change the page: a dialog may cover it, and a notice there would not be seen. */
  private readonly statusForClaim = askAhead(() => this.askForLostStatus());

  /** Asks the chain ahead for `newLossNotice`. */
  prepareLossNotice(): void {
    void this.statusForClaim.ask();
  }

  /** Asks the chain again, for a claim. The answer is the key of a warning that the passport does not show yet. */
  async newLossNotice(): Promise<string | undefined> {
    const shown = this.lossNotice();
    const notice = lossNoticeOf(await this.readLostStatus(this.statusForClaim.take()));
    return notice === shown ? undefined : notice;
  }

  private askForLostStatus(): Promise<LostStatus> {
    const { certificateId, network } = this.passport.target!;
    return firstValueFrom(this.missingStolen.isLostOrStolen(certificateId, network));
  }

  /** Emits what `read` gives. A failure emits nothing, so that the last value stays, and `unreadParts` has the part. */
  readPart<T>(part: Part, read: () => ObservableInput<T>): Observable<T> {
    return defer(read).pipe(
      tap({ complete: () => this.markAsUnread(part, false) }),
      catchError((error: unknown) => {
        console.warn('A part of the passport was not read', part, error);
        this.markAsUnread(part, true);
        return EMPTY;
      }),
    );
  }

  private markAsUnread(part: Part, isUnread: boolean): void {
    this.unread.update((parts) => new Set(isUnread ? [...parts, part] : [...parts].filter((each) => each !== part)));
  }

  /** Gives all labels that are known, then fails if the server has not answered for each of them. */
  private async *readLabels(): AsyncGenerator<LabelDescription[]> {
    const { issuer } = this.passport.certificate()!;
    const authenticity = brandAuthenticityOf(issuer?.identity);
    if (authenticity === 'unknown') throw new Error('The brand could not be checked');
    // Any brand can give itself any label, so only an approved one is believed.
    const links = authenticity === 'genuine' ? this.labelService.getLabels(issuer!.identity) : [];
    const titles = links.map(({ title = '' }) => title);
    const answers = await Promise.all(titles.map((title) => this.learnLabel(title)));
    yield titles.flatMap((title) => this.knownLabels.get(title) ?? []);
    if (answers.includes(false)) throw new Error('Not all labels could be read');
  }

  /** Resolves with whether the server has answered. */
  private async learnLabel(title: string): Promise<boolean> {
    try {
      this.knownLabels.set(title, await this.labelService.getLabelDetail(title));
      return true;
    } catch (error) {
      console.warn('A label was not read', error);
      if (isOutage(error)) return false;
      this.knownLabels.delete(title);
      return true;
    }
  }

  /** Asks the chain again for the verdict on a proof link. */
  recheckProof(): void {
    this.proofDoubted.next();
  }

  private checkProof(): Promise<ProofCheckResult | null | undefined> {
    const check = this.passport.withWallet(async ({ methods, passphrases }, { certificateId, passphrase, method }) => {
      if (method !== 'proof') return undefined;
      if (!passphrase) return noProof;
      const id = tokenIdOf(certificateId);
      const proof = await methods.isCertificateProofValid(id, passphrase);
      if (proof?.code !== 'proof.token.dontmatch') return proof;
      // Without the reason, an owner who has made a newer proof would look like a fraud.
      const isReplaced = await passphrases.isPassphraseReplaced(id, passphrase, 'proof').catch(() => false);
      if (isReplaced) return { ...proof, code: 'proof.token.replaced' as const };
      // A node that is behind the last one can't tell the reason of its "no".
      return this.proof()?.isTrue === false ? this.proof() : proof;
    });
    return withTimeout(readTimeout, check).catch((error: unknown) => {
      console.warn('The proof was not checked', error);
      return this.proof() ?? null;
    });
  }
}

/** For a link without a passphrase, which proves nothing. */
const noProof: ProofCheckResult = {
  isTrue: false,
  code: 'proof.token.dontmatch',
  message: 'The link has no passphrase',
};
