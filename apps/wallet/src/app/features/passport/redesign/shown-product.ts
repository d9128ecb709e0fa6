import { inject, type Signal } from '@angular/core';
import { provingLinkTypes, type ExternalContent } from '@zerlinprivate/wallet-shared-components/display';
import type { ListItemConfig } from '../../../core/ui/kit/list/list-item.component';
import type { MediaCarouselItem } from '../../../core/ui/kit/media/media-carousel-item';
import { ExternalContentService, type NftLinkInfo } from '../../brand-links/external-content.service';
import { isProductAuthentic, type ProductSummary } from '../../certificates/product-summary/product-summary';
import type { EventAnswers } from '../history/passport-history.service';
import type { HistoryRow } from './rows/history-rows';
import { mapExternalContentsToLinksListItems } from './rows/link-rows';

/** What a redesigned passport shows, and its sheets tell more about. Each kind of passport provides its own. */
export abstract class ShownProduct {
  /** Undefined until it is read. */
  abstract readonly summary: Signal<ProductSummary | undefined>;
  abstract readonly carouselItems: Signal<MediaCarouselItem[]>;
  abstract readonly nftLinkInfo: Signal<NftLinkInfo>;
  /** False if there is nothing to check: the product is then neither authentic nor forged. */
  abstract readonly isChecked: boolean;
  /** False for a claim that has not reached the chain yet. */
  abstract readonly hasHistory: boolean;

  /** The rows of the history, newest first. Rejects if it can't be read. */
  abstract readHistory(): Promise<HistoryRow[]>;

  /** How the owner answers the brand's events. A badge has none. */
  readonly eventAnswers?: EventAnswers;

  private readonly externalContent = inject(ExternalContentService);

  /** Links that send a proof or an access token of the owner are a genuine brand's only. */
  linkRows(links: readonly ExternalContent[]): ListItemConfig[] {
    const summary = this.summary();
    const isAuthentic = !!summary && isProductAuthentic(summary);
    const safeLinks = links.filter(({ type = '' }) => isAuthentic || !provingLinkTypes.has(type));
    return mapExternalContentsToLinksListItems(safeLinks, this.nftLinkInfo(), this.externalContent);
  }
}
