import { Injectable, computed, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavController } from '@ionic/angular/nav-controller';
import {
  DisplayMapperService,
  brandImageLogo,
  brandName,
  productNameOf,
} from '@zerlinprivate/wallet-shared-components/display';
import { Subject, combineLatest } from 'rxjs';
import { badgeListUrl, badgeUrl, collectionUrl } from '../../../core/platform/app-urls';
import { NavigationService } from '../../../core/platform/navigation.service';
import { whileShown } from '../../../core/platform/while-shown';
import { inBatches } from '../../../core/ui/in-batches';
import type { PoapNft } from '../../badges/poap-records';
import { PoapService } from '../../badges/poap.service';
import type { ProductTile } from '../brand-nft-list/product-card.component';
import { MyCertificatesService } from '../my-certificates.service';

/** The badges as both looks of their list need them, and what a tap there does. The page provides it. */
@Injectable()
export class BadgeListService {
  private readonly certificates = inject(MyCertificatesService);
  private readonly history = inject(NavigationService);
  private readonly mapper = inject(DisplayMapperService);
  private readonly navigation = inject(NavController);
  private readonly poap = inject(PoapService);

  private readonly retries = new Subject<void>();
  private readonly scan = toSignal(
    whileShown(badgeListUrl, () => combineLatest([this.poap.getMyPoapNfts(), this.poap.$scanState]), this.retries),
    { initialValue: [[], 'reading'] as const },
  );
  private readonly identity = toSignal(this.poap.getPoapIdentity(), { initialValue: this.poap.placeholderIdentity });
  private readonly held = toSignal(
    whileShown(badgeListUrl, () => this.certificates.getAllMyCertificatesGroupedByIssuer()),
  );

  private readonly badges = computed(() => this.scan()[0]);
  readonly state = computed(() => this.scan()[1]);
  private readonly batches = inBatches(this.badges);
  readonly hasMore = this.batches.hasMore;
  readonly showMore = this.batches.showMore;
  readonly tiles = computed(() => this.batches.shown().map((badge) => this.toTile(badge)));
  readonly brandName = computed(() => brandName(this.identity()) ?? '');
  readonly brandLogo = computed(() => brandImageLogo(this.identity(), ['brandLogoHeader']));
  readonly brandLogoUrl = computed(() => brandImageLogo(this.identity(), ['brandLogoSquare']));

  /** The collection would lead straight back here, so this is the app's first page and has no way back. */
  readonly isMonoBrand = computed(() => {
    const { status, value = {} } = this.held() ?? {};
    return this.badges().length > 0 && status === 'current' && !Object.keys(value).length;
  });

  constructor() {
    effect(() => {
      if (this.held()?.status === 'current') this.history.homeUrl = this.isMonoBrand() ? badgeListUrl : collectionUrl;
    });
  }

  retry(): void {
    this.retries.next();
  }

  onClickNavBack(): void {
    void this.navigation.navigateBack(collectionUrl);
  }

  onBrandClick(): void {
    void this.navigation.navigateForward(['/tab/brand-page', this.poap.poapAddress]);
  }

  onClickProduct({ certificateId }: ProductTile): void {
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
