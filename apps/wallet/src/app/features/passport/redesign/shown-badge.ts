import { Injectable, computed, inject, signal, type Signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  getMediaCarouselItemFromPoapCertificate,
  poapCertificateSummaryMapper,
  type BadgeSummary,
} from '../../badges/badge-summary';
import { BadgePassportService } from '../poap-detail/badge-passport.service';
import { poapEventsMapper, type HistoryRow } from './rows/history-rows';
import { ShownProduct } from './shown-product';

/** The attendance badge of the page. */
@Injectable()
export class ShownBadge extends ShownProduct {
  private readonly passport = inject(BadgePassportService);
  private readonly translate = inject(TranslateService);

  readonly summary = computed((): BadgeSummary | undefined => {
    const badge = this.passport.badge();
    if (!badge) return undefined;
    const summary = poapCertificateSummaryMapper({ poapNft: badge, identity: this.passport.identity() });
    const title = this.translate.instant('Badges.website') as string;
    return {
      ...summary,
      id: this.passport.tokenId(),
      isOwner: this.passport.isOwner(),
      isRequestable: this.passport.isClaimable(),
      externalContents: summary.externalContents.map((link) => ({ ...link, title })),
    };
  });
  readonly carouselItems = computed(() => {
    const summary = this.summary();
    return summary ? getMediaCarouselItemFromPoapCertificate(summary) : [];
  });
  readonly nftLinkInfo = computed(() => ({
    isOwner: false, // anybody can make badges, so their links may not act on the holder's certificates
    isPending: false,
    certificateId: this.passport.tokenId(),
    network: 'mainnet' as const,
    claimable: this.passport.isClaimable(),
    authenticity: 'unknown' as const,
  }));
  /** Nobody has checked what the badge service says. */
  readonly isChecked = false;
  readonly hasCertification = signal(false);
  readonly hasHistory = true;

  async readHistory(): Promise<Signal<HistoryRow[]>> {
    return signal(poapEventsMapper(this.summary()!, this.translate));
  }
}
