import type { ExternalContent } from '@zerlinprivate/wallet-shared-components/display';
import type { ListItemConfig } from '../../../../core/ui/kit/list/list-item.component';
import type { ExternalContentService, NftLinkInfo } from '../../../brand-links/external-content.service';

/** Stub. */
export const mapExternalContentsToLinksListItems = (
  externalContents: readonly ExternalContent[] | undefined,
  nftLinkInfo: NftLinkInfo,
  externalContentService: ExternalContentService,
): ListItemConfig[] =>
  (externalContents ?? []).map((link) => ({
    title: link.title,
    action: () => externalContentService.onLinkClick(link, nftLinkInfo),
  }));
