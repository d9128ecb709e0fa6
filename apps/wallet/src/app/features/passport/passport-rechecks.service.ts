import { Injectable, computed, inject, signal, type Signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { authenticityOf } from '@zerlinprivate/wallet-shared-components/display';
import {
  EMPTY,
  combineLatest,
  delay,
  exhaustMap,
  filter,
  first,
  merge,
  startWith,
  switchMap,
  take,
  tap,
  timer,
} from 'rxjs';
import { $soonAndAgain } from '../../core/helpers/soon-and-again';
import { CertificateCache } from '../../core/account/certificate-cache';
import { reconnections } from '../../core/native/app-resume';
import { isAboutCertificate } from '../certificates/indexing/indexing-records';
import { ZerlinEventWatcherService } from '../certificates/news/zerlin-event-watcher.service';
import { OwnedCertificatesService } from '../certificates/owned/owned-certificates.service';
import { ClaimService } from './claim/claim.service';
import { PassportDetailsService } from './passport-details.service';
import { PassportService } from './passport.service';

/** How often a "no" is asked again in silence. With no limit, a forger's server could keep a page reading. */
const secondLooks = 5;

/** Milliseconds between the return to the app and the read of a passport about which all was known. */
const newsPause = 1000;

/** How often, and after how many milliseconds each, a refused claim code is asked for again. */
const claimTries = 4;
const claimPause = 2000;

/**
 * Reads the passport again by itself while it is on the screen: soon, if something could not be checked or a "no" may be
 * out of date, and whenever the user returns to the app, because the product may have got another owner or have been
 * declared lost.
 */
@Injectable()
export class PassportRechecks {
  private readonly cache = inject(CertificateCache);
  private readonly claims = inject(ClaimService);
  private readonly details = inject(PassportDetailsService);
  private readonly owned = inject(OwnedCertificatesService);
  private readonly passport = inject(PassportService);
  private readonly isAsking = signal(false);
  private readonly codeReplaced = signal(false);
  private looksLeft = secondLooks;
  /** The certificate has come to this wallet while the page was open. */
  private hasArrived = false;
  /** The owner has opened a newer code than the link's, which therefore claims nothing any more. */
  readonly isCodeReplaced = this.codeReplaced.asReadonly();

  /** Whether the last reads tell if this wallet owns the certificate, and if not, whether it can claim it. */
  readonly isOwnershipKnown = computed(() => {
    const { owner, isRequestable } = this.passport.certificate() ?? {};
    return !!this.passport.pendingSource || (!!owner && (owner.isOwner || isRequestable !== undefined));
  });
  /** Set while `isOwnershipKnown` is false, and while the ownership is asked again. */
  readonly ownershipCheck = computed((): 'running' | 'failed' | undefined => {
    if (this.isAsking()) return 'running';
    return this.isOwnershipKnown() ? undefined : 'failed';
  });

  private readonly isProofRefused = computed(() => this.details.proof()?.isTrue === false);
  private readonly isCodeRefused = computed(() => {
    const { owner, isRequestable } = this.passport.certificate() ?? {};
    return this.passport.target?.method !== 'proof' && owner?.isOwner === false && isRequestable === false;
  });

  /** What another read is for. */
  private readonly wanted = computed((): 'news' | 'second look' | 'part' | 'main thing' | undefined => {
    // A pending certificate has nothing to check yet. During a claim the answers change, and could seem to refuse it.
    if (this.passport.pendingSource || this.claims.isClaiming()) return undefined;
    if (this.passport.hasFailed() || this.details.proof() === null) return 'main thing';
    const certificate = this.passport.certificate();
    if (!certificate || this.passport.isAssumed()) return undefined; // its first read is still under way
    const isIncomplete =
      authenticityOf(certificate) === 'unknown' ||
      this.ownershipCheck() === 'failed' ||
      this.details.unreadParts().size > 0;
    if (isIncomplete) return 'part';
    return certificate.owner?.isOwner && authenticityOf(certificate) === 'genuine' ? 'news' : 'second look';
  });

  constructor() {
    const $connected = reconnections();
    const $fewTimes = $soonAndAgain.pipe(take(secondLooks));
    const $looks = $fewTimes.pipe(filter(() => this.mayBeEarly() && this.looksLeft-- > 0));
    // The user may return by a link, whose own read comes first.
    const $news = $connected.pipe(delay(newsPause));
    const $reads = {
      news: $news,
      'second look': merge($news, $looks),
      part: merge($connected, $soonAndAgain),
      // The page shows each of these reads, and has a button for them: if they came at any time, it would flicker.
      'main thing': $connected,
    };
    const $arrival = inject(ZerlinEventWatcherService).$transferToReceived.pipe(
      filter((transfer) => isAboutCertificate(transfer, this.passport.target)),
      tap(() => (this.hasArrived = true)),
      startWith(undefined),
    );
    combineLatest([this.passport.$isOnScreen, toObservable(this.wanted), $arrival])
      .pipe(
        switchMap(([isOnScreen, wanted]) => (isOnScreen && wanted ? $reads[wanted] : EMPTY)),
        exhaustMap(() => this.passport.fetchCertificate()),
        takeUntilDestroyed(),
      )
      .subscribe();

    // The node can be some seconds behind the seller's, and not know a fresh code yet.
    this.passport.$certificateRead
      .pipe(
        filter(() => this.isCodeRefused() && this.passport.target?.method === 'requestOwnership'),
        take(1),
        exhaustMap(() => {
          this.isAsking.set(true);
          return timer(claimPause, claimPause).pipe(
            take(claimTries),
            exhaustMap(() => this.canClaim()),
            first(Boolean, false),
          );
        }),
        switchMap(async (canClaim) => this.codeReplaced.set(!canClaim && (await this.hasNewerCode()))),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.readAgain());

    // The node can also be a minute behind that of the owner, who has just made the proof or the code.
    const $doubts = (isRefused: Signal<boolean>) =>
      combineLatest([this.passport.$isOnScreen, toObservable(isRefused)]).pipe(
        switchMap((isDue) => (isDue.every(Boolean) ? $fewTimes : EMPTY)),
        takeUntilDestroyed(),
      );
    $doubts(this.isProofRefused).subscribe(() => this.details.recheckProof());
    // Most people who scan somebody's product are rightly refused, and must not cost its brand another read.
    $doubts(computed(() => this.isCodeRefused() && !this.isAsking()))
      .pipe(
        exhaustMap(() => this.canClaim()),
        filter(Boolean),
      )
      .subscribe(() => void this.passport.fetchCertificate());

    // Whoever opens a code after it was replaced sees no product: its server refuses the code.
    toObservable(this.passport.hasFailed)
      .pipe(
        filter((hasFailed) => hasFailed && this.passport.target?.method === 'requestOwnership'),
        switchMap(() => this.hasNewerCode()),
        takeUntilDestroyed(),
      )
      .subscribe((isReplaced) => this.codeReplaced.set(isReplaced));
  }

  /** For the button beside a check that failed. */
  async readAgain(): Promise<void> {
    this.isAsking.set(true);
    await this.cache.forgetTooLarge();
    await this.passport.fetchCertificate();
    this.isAsking.set(false);
  }

  /** The brand's server or the node can be behind. Whoever does not expect the certificate is rightly refused. */
  private mayBeEarly(): boolean {
    const isForged = authenticityOf(this.passport.certificate()) === 'notGenuine';
    const { network, certificateId } = this.passport.target!;
    const isListed = this.owned.latest.some(
      (token) => token.network === network && String(token.tokenId) === certificateId,
    );
    return isForged || isListed || this.hasArrived;
  }

  private hasNewerCode(): Promise<boolean> {
    const answer = this.passport.withWallet(({ passphrases }, { certificateId, passphrase }) =>
      passphrase ? passphrases.isPassphraseReplaced(certificateId, passphrase, 'request') : false,
    );
    return answer.catch(() => false);
  }

  private canClaim(): Promise<boolean> {
    const answer = this.passport.withWallet(({ methods }, { certificateId, passphrase }) =>
      methods.isCertificateOwnershipRequestable(certificateId, passphrase),
    );
    return answer.then(
      ({ isTrue }) => isTrue,
      () => false,
    );
  }
}
