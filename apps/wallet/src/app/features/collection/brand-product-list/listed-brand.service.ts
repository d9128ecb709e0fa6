import { Injectable, computed, effect, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { brandImageLogo, brandName, defaultImages } from '@zerlinprivate/wallet-shared-components/display';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { EMPTY, Subject, combineLatest, filter, merge, switchMap, take, tap } from 'rxjs';
import { $soonAndAgain } from '../../../core/helpers/soon-and-again';
import type { Reading } from '../../../core/platform/reading';
import { reconnections } from '../../../core/native/app-resume';
import { collectionUrl, followsWait, passportUrl, rememberPage } from '../../../core/platform/app-urls';
import { NavigationService } from '../../../core/platform/navigation.service';
import { whileShown } from '../../../core/platform/while-shown';
import { BackupCheckService } from '../../backup/backup-check.service';
import { PoapService } from '../../badges/poap.service';
import { CertificateReader } from '../../certificates/reading/certificate-reader.service';
import type { IssuerCertificateList } from '../../certificates/reading/held-certificate';
import { IssuerApprovals } from '../../certificates/brands/issuer-approvals';
import { ZerlinBlockchainSyncService } from '../../certificates/owned/zerlin-blockchain-sync.service';
import type { ProductTile } from '../brand-nft-list/product-card.component';
import { BrandProductsService } from '../brand-products.service';
import { brandUrl, leavesEmptyList } from '../collection-urls';

/** Milliseconds after which a passport opens that is still being read. */
const readAheadTime = 3000;

/** How often a stranger's server is asked again in silence. With no limit, it could keep the page reading. */
const fewTimes = 5;

/** The brand whose products the page lists, and what a tap there does, for both looks. The page provides it. */
@Injectable()
export class ListedBrandService {
  private readonly approvals = inject(IssuerApprovals);
  private readonly backupCheck = inject(BackupCheckService);
  private readonly history = inject(NavigationService);
  private readonly list = inject(BrandProductsService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly reader = inject(CertificateReader);
  private readonly router = inject(Router);
  private readonly sync = inject(ZerlinBlockchainSyncService);

  readonly brandId = inject(ActivatedRoute).snapshot.paramMap.get('brandId')!;

  private readonly retries = new Subject<void>();
  private readonly reading = toSignal(
    whileShown(
      brandUrl(this.brandId),
      () => this.list.follow(this.brandId).pipe(tap((reading) => this.onReading(reading))),
      merge(this.retries, reconnections().pipe(filter(() => this.list.lacksContent()))),
    ),
  );
  readonly hasFailed = computed(() => this.reading()?.status === 'failed');
  readonly certificates = computed(() => this.reading()?.value?.certificates ?? []);
  /** True also while the products' order is not known yet. */
  readonly hasProducts = computed(() => this.certificates().length > 0);

  /** A shared link's promise can name any brand, so it gives the page neither a name nor a logo. */
  private readonly brand = computed(() => this.approvals.brandOf(this.certificates()));
  private readonly missingName = toSignal(inject(TranslateService).stream('brand_list.brand_missing_name'));
  /** Empty until the brand is known. */
  readonly brandName = computed((): string => {
    const brand = this.brand();
    return brand ? brandName(brand.identity) || this.missingName() : '';
  });
  readonly isNameless = computed(() => this.hasProducts() && !this.brand());
  /** A neutral logo stands in, but not while the approval is unknown: it would flash before the brand's own. */
  readonly brandLogo = computed(() => {
    const brand = this.brand();
    if (!brand) return '';
    return brand.isApproved === undefined ? undefined : this.logo('brandLogoHeader') || defaultImages.logoBlack;
  });
  /** The brand's square logo. */
  readonly brandLogoUrl = computed(() => this.logo('brandLogoSquare'));

  private readonly badges = toSignal(inject(PoapService).$poapList);
  /** The collection would lead straight back here, so this is the app's first page and has no way back. */
  readonly isMonoBrand = computed(
    () => this.hasProducts() && this.reading()?.value?.totalIssuers === 1 && !this.badges()?.length,
  );

  constructor() {
    const isApproved = computed(() => !!this.brand()?.isApproved);
    combineLatest([toObservable(this.list.lacksContent), toObservable(isApproved)])
      .pipe(
        switchMap(([isDue, isApproved]) =>
          isDue ? $soonAndAgain.pipe(take(isApproved ? Infinity : fewTimes)) : EMPTY,
        ),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.list.readMissing());
    // Set `homeUrl` at each reading, since other pages set it too.
    effect(() => {
      if (!this.reading()?.value?.certificates.length) return;
      this.history.homeUrl = this.isMonoBrand() ? brandUrl(this.brandId) : collectionUrl;
    });
    // The re-sync would slow down the first tiles.
    effect(() => {
      if (this.list.products()?.every(({ isLoading }) => !isLoading)) this.sync.syncWithBlockchain();
    });
  }

  retry(): void {
    this.retries.next();
  }

  onClickNavBack(): void {
    void this.navigation.navigateBack(collectionUrl);
  }

  onBrandClick(): void {
    void this.navigation.navigateForward(['/tab/brand-page', this.brandId]);
  }

  async onClickProduct({ certificateId, network, isPending }: ProductTile): Promise<void> {
    const route = [isPending ? `${collectionUrl}/pending` : passportUrl, network, certificateId];
    const isStillHere = rememberPage(this.router);
    const ahead = isPending ? {} : await this.loader.untilBack(() => this.readAhead(network!, certificateId));
    if (ahead && isStillHere()) await this.loader.prolong(() => this.navigation.navigateForward(route, ahead));
  }

  /** The list stays on the screen until its passport has something to show. Resolves with the options to open that. */
  private readAhead(network: Network, certificateId: number | string): Promise<{ info?: string }> {
    const isApproved = this.approvals.isApproved(network, this.brandId);
    const reading = this.reader.readOwn({ network, certificateId }, isApproved);
    return withTimeout(readAheadTime, reading).then(
      () => ({}),
      () => ({ info: followsWait }), // the passport tries again
    );
  }

  private onReading({ status, value }: Reading<IssuerCertificateList>): void {
    if (status !== 'current') return;
    if (value?.certificates.length) {
      this.backupCheck
        .displayIfNeededBackUpModal()
        .catch((error: unknown) => console.warn('The backup could not be checked', error));
    } else if (!this.router.currentNavigation()) {
      // A link to another chain type empties the list while its passport opens, and must not be overtaken.
      void this.navigation.navigateBack(collectionUrl, { replaceUrl: true, info: leavesEmptyList });
    }
  }

  /** Only an approved brand's pictures are loaded. */
  private logo(type: string): string {
    const { isApproved, identity } = this.brand() ?? {};
    return isApproved ? brandImageLogo(identity, [type]) : '';
  }
}
