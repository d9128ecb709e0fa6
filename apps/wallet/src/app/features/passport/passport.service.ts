import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { askAgain, withTimeout } from '@zerlin/zerlinjs/promise';
import { authenticityOf, doubtOf } from '@zerlinprivate/wallet-shared-components/display';
import { Events } from '@zerlinprivate/wallet-shared-components/frame';
import { Subject, filter, switchMap, take } from 'rxjs';
import { getChainTypeFromNetwork } from '../../../config/chain-types';
import { ZerlinService } from '../../core/account/zerlin.service';
import { collectionUrl, pathOf } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';
import { PageNetwork } from '../../core/platform/page-network';
import { UnreachableError } from '../../core/platform/failures';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { CertificateReader } from '../certificates/reading/certificate-reader.service';
import { withKnownParts } from '../certificates/reading/known-parts';
import { isAboutCertificate } from '../certificates/indexing/indexing-records';
import { IssuerApprovals } from '../certificates/brands/issuer-approvals';
import type { PendingCertificate } from '../certificates/promised/pending-certificate';
import {
  PendingCertificateReader,
  type ClaimedSource,
  type SharedSource,
} from '../certificates/promised/pending-certificate-reader.service';
import { PendingNftService } from '../certificates/promised/pending-nft.service';
import { readParties, type KnownParties } from '../certificates/reading/read-parties';
import { recheckTimeout } from '../certificates/reading/read-timeout';
import { transfersOut } from '../certificates/news/transfers-out';
import { ZerlinEventWatcherService } from '../certificates/news/zerlin-event-watcher.service';
import { cleanCertificate, passportDisplayOf, refuted, withoutMedia } from './passport-display';
import { pendingSourceOfRoute, targetOfRoute, type PassportTarget } from './passport-route';

/** The certificate of one passport page, which provides this service to its layout. */
@Injectable()
export class PassportService {
  private readonly approvals = inject(IssuerApprovals);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly pageNetwork = inject(PageNetwork);
  private readonly pending = inject(PendingNftService);
  private readonly pendingReader = inject(PendingCertificateReader);
  private readonly reader = inject(CertificateReader);
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  /** The path of this page, also while the user is on another one. */
  readonly path = pathOf(inject(Router).url);
  private readonly shown = signal<CertificateSummary | undefined>(undefined);
  /** What the phone knew of an own product. It stands in for `shown` until that has been read. */
  private readonly known = signal<CertificateSummary | undefined>(undefined);
  /** Until the first read has ended, the owner is only assumed. */
  readonly isAssumed = computed(() => !this.shown() && !!this.known()?.owner);
  private readonly failed = signal(false);
  private readonly claimed = signal(false);
  private readonly certificateRead = new Subject<void>();
  private readonly transferred = new Subject<void>();
  /** Counts the reads and claims: only the latest one may change what is shown. */
  private latest = 0;
  /** Who owned the certificate before this page's claim. A node or the indexing API can go on naming them for a while. */
  private formerOwner?: string;
  /** Each read since the page was opened has named another owner than this wallet. */
  private isStrangers?: boolean;

  private readonly params = inject(ActivatedRoute).snapshot.params;
  /** Only on the page of a pending certificate. */
  readonly pendingSource = pendingSourceOfRoute(this.params);
  private shownTarget = targetOfRoute(this.params);
  /** Nobody has checked the certificate yet: only a shared link names it. */
  readonly isOnlyPromised = computed(() => !!this.pendingSource && !this.shown()?.content?.isAuthentic);
  /** The chain has no more under the promise than an id that is reserved for this wallet. */
  private readonly isRefuted = signal(false);
  readonly certificate = computed(() => {
    const shown = this.shown() ?? this.known();
    const certificate = shown && this.isRefuted() ? refuted(shown) : shown;
    // Whoever runs the link's server could exchange the pictures later for some that stop the app.
    return certificate && this.claimed() && this.isOnlyPromised() ? withoutMedia(certificate) : certificate;
  });
  readonly certificateDisplay = computed(() => {
    const certificate = this.certificate();
    return certificate && passportDisplayOf(certificate);
  });
  /** For the `AuthorDoubt` of the page. */
  readonly doubt = computed(() => {
    const certificate = this.certificate();
    return certificate && doubtOf(authenticityOf(certificate));
  });
  /** True if the read failed and there is nothing to show. A certificate that is already shown stays. */
  readonly hasFailed = this.failed.asReadonly();
  /** The issuer has accepted the claim, and has not transferred the certificate yet. */
  readonly isClaimed = computed(() => this.claimed() && !this.isRefuted());
  /** Emits each time a read sets `certificate`. Not after a claim: further reads would delay the congratulation. */
  readonly $certificateRead = this.certificateRead.asObservable();
  /** Emits when a pending certificate has become a real one, with the same `target`. */
  readonly $transferred = this.transferred.asObservable();
  /** False while the page lies under another page, or in another tab. */
  readonly $isOnScreen = inject(NavigationService).isShown(this.path);

  constructor() {
    this.pageNetwork.set((this.target ?? this.pendingSource)?.network, this.path);
    inject(ZerlinEventWatcherService)
      .$transferToReceived.pipe(
        filter((transfer) => isAboutCertificate(transfer, this.target)),
        takeUntilDestroyed(),
      )
      .subscribe(() => void (this.pendingSource ? this.onArrival() : this.fetchCertificate()));
    this.pending.$taken.pipe(takeUntilDestroyed()).subscribe(() => this.shown() && this.show(this.shown()!));

    const navigation = inject(NavController);
    const $onScreen = this.$isOnScreen.pipe(filter(Boolean), take(1));
    transfersOut(inject(Events), this.target)
      .pipe(
        // The indexing API may report an old transfer late. A passport that was opened after the transfer stays open.
        filter(() => !this.isStrangers),
        // A covered passport closes when the user returns to it: they may be scanning, or writing down their words.
        switchMap(() => $onScreen),
        takeUntilDestroyed(),
      )
      .subscribe(() => void navigation.navigateRoot(collectionUrl));
    inject(DestroyRef).onDestroy(() => this.latest++);
  }

  /** The certificate that the page shows. On the page of a pending one, it is known once that has been read. */
  get target(): PassportTarget | undefined {
    return this.shownTarget;
  }

  /**
   * Runs `work` with the wallet of the certificate's network. Rejects with an `UnreachableError` if it doesn't open.
   */
  async withWallet<T>(work: (wallet: ZerlinWallet, target: PassportTarget) => T | Promise<T>): Promise<T> {
    if (!this.target) throw new Error('The route names no certificate');
    const opening = this.zerlin.waitForWallet(this.target.network).catch((cause: unknown) => {
      throw new UnreachableError('The wallet did not open', { cause });
    });
    return work(await opening, this.target);
  }

  /** Never rejects: the outcome is in `certificate` and `hasFailed`. */
  async fetchCertificate(): Promise<void> {
    if (this.pendingSource) return this.fetchPendingCertificate(this.pendingSource);
    const { target } = this;
    const read = ++this.latest;
    this.failed.set(!target);
    if (!target) return;

    const ahead = this.reader.takeReadAhead(target);
    if (ahead?.reading) this.known.set(this.cleaned(ahead.certificate));
    const certificate =
      ahead && !ahead.reading
        ? ahead.certificate
        : await (ahead?.reading ?? this.reader.read(target, !!this.certificate())).catch((error: unknown) =>
            console.warn('Not read', error),
          );
    if (read !== this.latest) return;
    // Whether it is still the wallet's own was only assumed. If the read doesn't tell, it will be asked again.
    this.known.update((known) => known && { ...known, owner: undefined });
    if (certificate) this.logRead(certificate, target);
    const known = certificate && withKnownParts(this.certificate(), certificate);
    if (known && this.isWorthShowing(known)) {
      this.show(known);
      this.certificateRead.next();
    } else {
      this.failed.set(!this.certificate());
    }
  }

  /** For a claim that the chain has confirmed. It waits neither for a read nor for the watcher. */
  markAsOwned(address: string): void {
    if (this.pendingSource) return this.transferred.next(); // the real certificate is on another page
    const { issuer, owner } = this.certificate()!;
    if (issuer) this.approvals.remember(this.target!.network, issuer.identity);
    if (owner?.isOwner) return;
    this.formerOwner = owner?.address;
    this.latest++;
    this.show({ ...this.certificate()!, isRequestable: false, owner: { address, publicKey: address, isOwner: true } });
  }

  /**
   * For a claim that the issuer has accepted. `promised` is what a shared link answers to it, and can be another
   * certificate than the one shown until now.
   */
  markAsPending(promised?: PendingCertificate): void {
    if (promised) {
      const { content, issuer } = this.certificate()!;
      this.latest++;
      this.showPending({ ...promised, content: promised.content ?? content, issuer: promised.issuer ?? issuer });
    }
    const { network } = this.target!;
    if (this.certificate()!.owner?.isOwner) return; // the transfer was faster than the issuer's reply
    const chainType = getChainTypeFromNetwork(network)!;
    this.claimed.set(true);
    this.pending.addPendingNft(chainType, { ...this.certificate()!, network });
    void this.pending.checkOwners(chainType);
    if (promised) void this.checkPromise();
  }

  private async fetchPendingCertificate(source: SharedSource | ClaimedSource): Promise<void> {
    const read = ++this.latest;
    this.failed.set(false);
    const certificate = await this.pendingReader
      .read(source)
      .catch((error: unknown) => console.warn('Not read', error));
    if (read !== this.latest) return;
    if (certificate) this.showPending(certificate);
    else this.failed.set(!this.certificate());
    void this.followPromise({ isKept: !!certificate?.isTransferred && !this.claimed() });
  }

  /** The node can be some seconds behind the indexing API. The real certificate's page would then have nothing to show. */
  private async onArrival(): Promise<void> {
    const parties = await askAgain(
      () => this.checkPromise(),
      (parties) => !parties || parties.isOwn,
    );
    if (!parties?.isReservedForWallet) this.transferred.next();
  }

  /**
   * Leads on to the real certificate if `isKept`, or if this wallet owns what it has claimed: the watcher announces a
   * transfer only once, which may have been before this page was opened.
   */
  private async followPromise({ isKept }: { isKept: boolean }): Promise<void> {
    const parties = await this.checkPromise();
    if (parties?.isReservedForWallet) return this.failed.set(!this.certificate());
    if (isKept || (this.claimed() && parties?.isOwn)) this.transferred.next();
  }

  /** Undefined if the chain does not answer in time. */
  private async checkPromise(): Promise<KnownParties | undefined> {
    const { target } = this;
    const asking = this.withWallet((wallet, { certificateId }) => readParties(wallet, certificateId));
    const parties = await withTimeout(recheckTimeout, asking).catch(() => undefined);
    if (target === this.target) this.isRefuted.set(!!parties?.isReservedForWallet);
    return parties;
  }

  private cleaned(certificate: CertificateSummary): CertificateSummary {
    return cleanCertificate(certificate, this.whatPlatform.isIOS() && !this.whatPlatform.isPWA());
  }

  private showPending(certificate: PendingCertificate): void {
    this.shownTarget = { network: certificate.network, certificateId: String(certificate.certificateId) };
    this.pageNetwork.set(certificate.network, this.path);
    if (certificate.content) this.show(certificate); // else the page only leads on to the real certificate
  }

  /** The SDK leaves out the parts that it could not read, and resolves even for a certificate that does not exist. */
  private isWorthShowing({ content, owner }: CertificateSummary): boolean {
    if (isSameAddress(owner?.address, this.formerOwner)) return false;
    // Without content the owner still has the history, and a proof link its verdict.
    return !!content?.data || !!owner?.isOwner || (!!owner && this.target?.method === 'proof');
  }

  private logRead(
    { issuer, isRequestable, owner }: CertificateSummary,
    { certificateId, method }: PassportTarget,
  ): void {
    this.eventLogger.logScreen('product-detail', {
      certificateId,
      method,
      issuer: issuer?.identity.address,
      isRequestable,
      isOwner: owner?.isOwner,
    });
  }

  private show(certificate: CertificateSummary): void {
    const { network, certificateId } = this.target!;
    const chainType = getChainTypeFromNetwork(network)!;
    const promise = this.pending.getPendingNft(chainType, Number(certificateId), network);
    // A shared link can promise any certificate, which must not keep that one's buyer from claiming it.
    const counts = !!this.pendingSource || !!promise?.content?.isAuthentic;
    this.shown.set(this.cleaned(certificate));
    this.claimed.set(!certificate.owner?.isOwner && !!promise && counts);
    this.isStrangers = this.isStrangers !== false && certificate.owner?.isOwner === false;
    if (this.isClaimed()) void this.pending.checkOwners(chainType);
  }
}
