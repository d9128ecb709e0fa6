import { inject, type Signal } from '@angular/core';
import type { ExternalContent } from '@zerlinprivate/wallet-shared-components/display';
import type { ListItemConfig } from '../../../core/ui/kit/list/list-item.component';
import type { MediaCarouselItem } from '../../../core/ui/kit/media/media-carousel-item';
import { isLinkAllowed } from '../../brand-links/allowed-links';
import { ExternalContentService, type NftLinkInfo } from '../../brand-links/external-content.service';
import type { ProductSummary } from '../../certificates/product-summary/product-summary';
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
  /** Whether there are checks to look into. */
  abstract readonly hasCertification: Signal<boolean>;
  /** False for a claim that has not reached the chain yet. */
  abstract readonly hasHistory: boolean;

  /** The rows of the history, newest first. They follow what is read later. Rejects if the history can't be read. */
  abstract readHistory(): Promise<Signal<HistoryRow[]>>;

  /** How the owner answers the brand's events. A badge has none. */
  readonly eventAnswers?: EventAnswers;

  private readonly externalContent = inject(ExternalContentService);

  linkRows(links: readonly ExternalContent[]): ListItemConfig[] {
    const product = this.nftLinkInfo();
    const allowed = links.filter((link) => isLinkAllowed(link, product));
    return mapExternalContentsToLinksListItems(allowed, product, this.externalContent);
  }
}
