import { Injectable, computed, inject } from '@angular/core';
import type { ListItemConfig } from '../../../core/ui/kit/list/list-item.component';
import { tokenIdOf } from '../../certificates/token-id-of';
import { getMediaCarouselItemFromCertificate } from '../../certificates/product-summary/media-carousel-mapper';
import { certificateSummaryMapper } from '../../certificates/product-summary/product-summary';
import { PassportService } from '../passport.service';
import { ShownProduct } from './shown-product';

/** The certificate of the page. */
@Injectable()
export class ShownCertificate extends ShownProduct {
  private readonly passport = inject(PassportService);

  readonly summary = computed(() => {
    const certificate = this.passport.certificate();
    return certificate && certificateSummaryMapper(certificate);
  });
  readonly carouselItems = computed(() => getMediaCarouselItemFromCertificate(this.summary()));
  readonly nftLinkInfo = computed(() => {
    const { certificateId, network } = this.passport.target!;
    return {
      isOwner: this.summary()?.isOwner ?? null,
      isPending: this.passport.isClaimed(),
      certificateId: tokenIdOf(certificateId),
      network,
      claimable: !!this.summary()?.isRequestable,
    };
  });
  /** Nothing about a pending certificate has been checked, and content that can't be read is no forgery. */
  readonly isChecked = computed(() => !this.passport.pendingSource && !!this.passport.certificate()?.content?.data);
  readonly hasHistory = !this.passport.pendingSource;
  readonly $left = this.passport.$left;

  async readHistory(): Promise<ListItemConfig[]> {
    return [];
  }
}
