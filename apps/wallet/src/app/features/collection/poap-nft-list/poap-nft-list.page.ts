import { Component, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import {
  DisplayMapperService,
  brandImageLogo,
  brandName,
  productNameOf,
} from '@zerlinprivate/wallet-shared-components/display';
import { Subject, combineLatest } from 'rxjs';
import { badgeUrl, collectionUrl } from '../../../core/platform/app-urls';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { NavigationService } from '../../../core/platform/navigation.service';
import { whileShown } from '../../../core/platform/while-shown';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { PageHeaderForBrandComponent } from '../../../core/ui/page-header-for-brand.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import type { PoapNft } from '../../badges/poap-records';
import { PoapService } from '../../badges/poap.service';
import { MyCertificatesService } from '../../certificates/my-certificates.service';
import { BrandNftListComponent } from '../brand-nft-list/brand-nft-list.component';
import type { ProductTile } from '../brand-nft-list/product-card.component';
import { badgeListUrl } from '../collection-urls';
import { PoapNftListNewComponent } from './poap-nft-list-new.component';

const batchSize = 12;

/** The wallet's attendance badges, shown like the products of a brand. */
@Component({
  selector: 'app-poap-nft-list',
  imports: [
    BrandNftListComponent,
    IonContent,
    IonInfiniteScroll,
    PageHeaderForBrandComponent,
    PoapNftListNewComponent,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './poap-nft-list.page.html',
  styleUrl: './poap-nft-list.page.scss',
})
export class PoapNftListPage implements ViewDidEnter {
  private readonly certificates = inject(MyCertificatesService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly history = inject(NavigationService);
  private readonly mapper = inject(DisplayMapperService);
  private readonly navigation = inject(NavController);
  private readonly poap = inject(PoapService);

  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newCollectionsList'));
  protected readonly retries = new Subject<void>();
  private readonly scan = toSignal(
    whileShown(badgeListUrl, () => combineLatest([this.poap.getMyPoapNfts(), this.poap.$scanState]), this.retries),
    { initialValue: [[], 'reading'] as const },
  );
  private readonly identity = toSignal(this.poap.getPoapIdentity(), { initialValue: this.poap.placeholderIdentity });
  private readonly held = toSignal(
    whileShown(badgeListUrl, () => this.certificates.getAllMyCertificatesGroupedByIssuer()),
  );

  private readonly badges = computed(() => this.scan()[0]);
  protected readonly state = computed(() => this.scan()[1]);
  protected readonly count = signal(batchSize);
  protected readonly hasMore = computed(() => this.count() < this.badges().length);
  protected readonly tiles = computed(() =>
    this.badges()
      .slice(0, this.count())
      .map((badge) => this.toTile(badge)),
  );
  protected readonly name = computed(() => brandName(this.identity()) ?? '');
  protected readonly logo = computed(() => brandImageLogo(this.identity(), ['brandLogoHeader']));
  protected readonly squareLogo = computed(() => brandImageLogo(this.identity(), ['brandLogoSquare']));

  /** The collection would lead straight back here, so this is the app's first page and has no way back. */
  protected readonly isOnlyList = computed(() => {
    const { status, value = {} } = this.held() ?? {};
    return this.badges().length > 0 && status === 'current' && !Object.keys(value).length;
  });

  constructor() {
    effect(() => {
      if (this.held()?.status === 'current') this.history.homeUrl = this.isOnlyList() ? badgeListUrl : collectionUrl;
    });
  }

  ionViewDidEnter(): void {
    this.eventLogger.logScreen('poap-nft-list', { brandId: this.name() });
  }

  protected showMore(): void {
    this.count.update((count) => count + batchSize);
  }

  protected onClickNavBack(): void {
    void this.navigation.navigateBack(collectionUrl);
  }

  protected onBrandClick(): void {
    void this.navigation.navigateForward(['/tab/brand-page', this.poap.poapAddress]);
  }

  protected onClickProduct({ certificateId }: ProductTile): void {
    void this.navigation.navigateForward([badgeUrl, certificateId]);
  }

  /** A badge without the usual details gets a placeholder that still opens it. */
  private toTile(badge: PoapNft): ProductTile {
    const tile = this.mapper.poapListCertificateDisplayMapper({ poapNFT: badge, identity: this.identity() });
    const certificateId = String(badge.tokenId ?? tile.certificateId);
    return {
      ...tile,
      certificateId,
      name: productNameOf(tile.name, certificateId),
      isPending: false, // a pending certificate can have the same id
      isUnreadable: !badge.event.fancy_id,
      isApproved: true,
    };
  }
}
