import { Injectable, computed, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { injectLazily } from '@zerlinprivate/wallet-shared-components/frame';
import {
  Subject,
  combineLatest,
  distinctUntilChanged,
  map,
  of,
  startWith,
  switchMap,
  tap,
  timer,
  type Observable,
} from 'rxjs';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { collectionUrl, rememberPage } from '../../core/platform/app-urls';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import type { Reading } from '../../core/platform/reading';
import { whileShown } from '../../core/platform/while-shown';
import { BackupService } from '../backup/backup.service';
import type { PoapIdentity } from '../badges/poap-records';
import { PoapService } from '../badges/poap.service';
import { IssuerApprovals } from '../certificates/brands/issuer-approvals';
import { ZerlinBlockchainSyncService } from '../certificates/owned/zerlin-blockchain-sync.service';
import type { CertificatesGroupedByIssuer } from '../certificates/reading/held-certificate';
import { MyCertificatesService } from './my-certificates.service';

interface Badges {
  count: number;
  identity: PoapIdentity;
  isRefreshing: boolean;
}

/** Milliseconds before the re-sync starts. It would slow down the list of a brand that the user opens at once. */
const syncDelay = 3000;

/** What the collection's page shows, and the checks that follow each reading. Each page provides its own instance. */
@Injectable()
export class CollectionService {
  private readonly approvals = inject(IssuerApprovals);
  private readonly backupCheck = injectLazily(() =>
    import('../backup/backup-check.service').then((m) => m.BackupCheckService),
  );
  private readonly certificates = inject(MyCertificatesService);
  private readonly flips = inject(FeatureFlipService);
  private readonly poap = inject(PoapService);
  private readonly router = inject(Router);
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly zerlin = inject(ZerlinService);
  private readonly retries = new Subject<void>();

  readonly isTestMode = toSignal(inject(UserService).$isTestMode);
  private readonly reading = toSignal(whileShown(collectionUrl, () => this.followCertificates(), this.retries));
  readonly status = computed(() => this.reading()?.status ?? 'reading');

  /**
   * One for each brand. Undefined until the certificates have been read. What only a shared link promises does not decide
   * how its brand looks, and a brand with nothing else is unchecked.
   */
  readonly groups = computed(() => {
    const grouping = this.reading()?.value;
    return (
      grouping &&
      Object.entries(grouping).map(([issuer, certificates]) => {
        const brand = this.approvals.brandOf(certificates);
        const isForged = certificates.every(({ isRefuted }) => isRefuted);
        return {
          issuer,
          certificates,
          identity: (brand ?? certificates[0]?.issuer)?.identity,
          isApproved: isForged ? false : brand?.isApproved,
          isUnchecked: !brand && !isForged,
        };
      })
    );
  });

  /** Null for a wallet without badges, undefined until that is known. */
  readonly badges = toSignal(whileShown(collectionUrl, () => this.followBadges()));

  /** The badges wait for the certificates, unless these can't be read. */
  readonly hasTiles = computed(() => {
    const isAnswered = !!this.groups() || this.status() === 'failed';
    return isAnswered && (!!this.groups()?.length || !!this.badges());
  });
  readonly isLoading = computed(() => !this.groups() || this.badges() === undefined);

  /** False until the stored status has been read, so that the banner does not flash. */
  readonly lacksBackup = toSignal(
    inject(BackupService)
      .hasBackup()
      .pipe(map((hasBackup) => !hasBackup)),
    { initialValue: false },
  );

  constructor() {
    whileShown(collectionUrl, () => timer(syncDelay))
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        if (this.groups()?.length) this.sync.syncWithBlockchain();
      });
  }

  retry(): void {
    this.zerlin.open(); // a new wallet that started offline has no address to read for yet
    this.retries.next();
  }

  private followCertificates(): Observable<Reading<CertificatesGroupedByIssuer>> {
    // The checks need the open wallet.
    const $openWallet = this.zerlin.$address.pipe(startWith(undefined));
    const $certificates = this.certificates.getAllMyCertificatesGroupedByIssuer();
    return combineLatest([$certificates, $openWallet, this.hasBadgesToBackUp()]).pipe(
      tap(([{ status, value = {} }, address, hasBadges]) => {
        const holdsSomething = Object.keys(value).length > 0 || hasBadges;
        if (status === 'current' && address && holdsSomething !== undefined) void this.checkBackup(holdsSomething);
      }),
      map(([reading]) => reading),
    );
  }

  /** Whether the wallet has badges, which count only in the redesigned look. Undefined until that is known. */
  private hasBadgesToBackUp(): Observable<boolean | undefined> {
    return this.flips.$isFeatureFlip('newCollectionsList').pipe(
      switchMap((isRedesigned) => (isRedesigned ? this.poap.$poapList : of([]))),
      map((badges) => badges.length > 0),
      startWith(undefined),
      distinctUntilChanged(),
    );
  }

  private followBadges(): Observable<Badges | null> {
    const { poap } = this;
    const withIdentity = (count: number) =>
      combineLatest([poap.getPoapIdentity().pipe(startWith(poap.placeholderIdentity)), poap.$isFetchingPoapNfts]).pipe(
        map(([identity, isRefreshing]) => ({ count, identity, isRefreshing })),
      );
    return poap.getMyPoapNfts().pipe(
      map((badges) => badges.length),
      distinctUntilChanged(),
      switchMap((count) => (count ? withIdentity(count) : of(null))),
    );
  }

  private async checkBackup(holdsSomething: boolean): Promise<void> {
    if (!holdsSomething && this.isTestMode()) return; // the wallet may own real products
    const isStillHere = rememberPage(this.router);
    try {
      const check = await this.backupCheck();
      if (isStillHere()) await (holdsSomething ? check.displayIfNeededBackUpModal() : check.openImportWallet());
    } catch (error) {
      console.warn('The backup could not be checked', error);
    }
  }
}
