import { Component, computed, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { brandImageLogo, brandName } from '@zerlinprivate/wallet-shared-components/display';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { Subject, tap } from 'rxjs';
import { UserService } from '../../../core/account/user.service';
import { withTimeout } from '../../../core/helpers/with-timeout';
import { collectionUrl, followsWait, rememberPage } from '../../../core/platform/app-urls';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { NavigationService } from '../../../core/platform/navigation.service';
import { whileShown } from '../../../core/platform/while-shown';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { PageHeaderForBrandComponent } from '../../../core/ui/page-header-for-brand.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { TestModeNoticeComponent } from '../../../core/ui/test-mode-notice.component';
import { BackupCheckService } from '../../backup/backup-check.service';
import { PoapService } from '../../badges/poap.service';
import { CertificateReader } from '../../certificates/certificate-reader.service';
import type { IssuerCertificateList, Reading } from '../../certificates/held-certificate';
import { IssuerApprovals } from '../../certificates/issuer-approvals';
import { ZerlinBlockchainSyncService } from '../../certificates/zerlin-blockchain-sync.service';
import { BrandNftListComponent } from '../brand-nft-list/brand-nft-list.component';
import type { ProductTile } from '../brand-nft-list/product-card.component';
import { BrandProductsService } from '../brand-products.service';
import { brandUrl, leavesEmptyList } from '../collection-urls';
import { BrandProductListNewPage } from './brand-product-list-new.page';
import { productTileMapper } from './product-tile-mapper';

/** Milliseconds after which a passport opens that is still being read. */
const readAheadTime = 3000;

/** The wallet's certificates of one brand, owned and pending. */
@Component({
  selector: 'app-product-brand',
  imports: [
    BrandNftListComponent,
    BrandProductListNewPage,
    IonContent,
    IonInfiniteScroll,
    PageHeaderForBrandComponent,
    ReadFailedComponent,
    TestModeNoticeComponent,
    TranslatePipe,
  ],
  providers: [BrandProductsService],
  templateUrl: './brand-product-list.page.html',
  // Without a height the infinite scroll never fires.
  styles: 'ion-infinite-scroll { height: 1px; }',
})
export class BrandProductListPage {
  private readonly approvals = inject(IssuerApprovals);
  private readonly backupCheck = inject(BackupCheckService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly history = inject(NavigationService);
  private readonly reader = inject(CertificateReader);
  private readonly router = inject(Router);
  private readonly sync = inject(ZerlinBlockchainSyncService);
  private readonly toTile = productTileMapper();

  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newCollectionsList'));
  protected readonly isTestMode = toSignal(inject(UserService).$isTestMode);
  protected readonly list = inject(BrandProductsService);
  protected readonly retries = new Subject<void>();
  protected readonly brandId = inject(ActivatedRoute).snapshot.paramMap.get('brandId')!;

  protected readonly reading = toSignal(
    whileShown(
      brandUrl(this.brandId),
      () => this.list.follow(this.brandId).pipe(tap((reading) => this.onReading(reading))),
      this.retries,
    ),
  );
  protected readonly subProducts = computed(() => this.list.products()?.map(this.toTile));

  protected readonly brand = computed(() => {
    const [first] = this.reading()?.value?.certificates ?? [];
    if (!first) return undefined;
    const identity = first.issuer?.identity;
    const isApproved = this.approvals.isApproved(first.network, identity?.address);
    const logo = (type: string): string => (isApproved ? brandImageLogo(identity, [type]) : '');
    return { name: brandName(identity), logo: logo('brandLogoHeader'), squareLogo: logo('brandLogoSquare') };
  });

  private readonly badges = toSignal(inject(PoapService).$poapList);
  /** The collection would lead straight back here, so this is the app's first page and has no way back. */
  protected readonly isOnlyList = computed(
    () => !!this.brand() && this.reading()?.value?.totalIssuers === 1 && !this.badges()?.length,
  );

  constructor() {
    inject(EventLoggerService).logScreen('brand-product-list', { brandId: this.brandId });
    effect(() => {
      if (this.brand()) this.history.homeUrl = this.isOnlyList() ? brandUrl(this.brandId) : collectionUrl;
    });
    // The re-sync would slow down the first tiles.
    effect(() => {
      if (this.list.products()?.every(({ isLoading }) => !isLoading)) this.sync.syncWithBlockchain();
    });
  }

  protected onClickNavBack(): void {
    void this.navigation.navigateBack(collectionUrl);
  }

  protected onBrandClick(): void {
    void this.navigation.navigateForward(['/tab/brand-page', this.brandId]);
  }

  protected async onClickProduct({ certificateId, network, isPending }: ProductTile): Promise<void> {
    const route = [collectionUrl, isPending ? 'pending' : 'product-detail', network, certificateId];
    const isStillHere = rememberPage(this.router);
    const ahead = isPending ? {} : await this.loader.untilBack(() => this.readAhead(network!, certificateId));
    if (ahead && isStillHere()) await this.loader.prolong(() => this.navigation.navigateForward(route, ahead));
  }

  /** The list stays on the screen until its passport has something to show. Resolves with the options to open that. */
  private readAhead(network: Network, certificateId: number | string): Promise<{ info?: string }> {
    const reading = this.reader.readAhead({ network, certificateId });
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
}
