import {
  actsForOwner,
  brandLinkType,
  lineOf,
  type ExternalContent,
  type TypedValue,
} from '@zerlinprivate/wallet-shared-components/display';
import type { ListItemConfig } from '../../../../core/ui/kit/list/list-item.component';
import type { ExternalContentService, NftLinkInfo } from '../../../brand-links/external-content.service';

/** The rows of a brand's links. Those that act for the owner are disabled until the product is claimed. */
export const mapExternalContentsToLinksListItems = (
  externalContents: readonly ExternalContent[] | undefined,
  nftLinkInfo: NftLinkInfo,
  externalContentService: ExternalContentService,
): ListItemConfig[] =>
  (externalContents ?? [])
    .filter(({ type, url }) => url && brandLinkType(type).redesign === 'list')
    .map(({ type, title, url }) => {
      const disabled = nftLinkInfo.claimable && actsForOwner(type);
      return {
        icon: { name: 'icon-link', fontSize: 24, color: disabled ? 'var(--color-new-faint)' : undefined },
        title: title || lineOf(url),
        actionIcon: 'link',
        disabled,
        action: () => externalContentService.onLinkClick({ type, url, title }, nftLinkInfo),
      };
    });

/* eslint-disable no-restricted-syntax -- public sites, opened from here */
const accountPages = new Map([
  ['facebook', 'https://www.facebook.com/'],
  ['instagram', 'https://www.instagram.com/'],
  ['twitter', 'https://twitter.com/'],
  ['youtube', 'https://www.youtube.com/@'],
]);
/* eslint-enable no-restricted-syntax */

/** `openBrowser` tells the user of a failure. */
export const mapSocialMediasToListItems = (
  socialMedias: readonly TypedValue[],
  openBrowser: (url: string) => unknown,
): ListItemConfig[] =>
  socialMedias.flatMap(({ type = '', value }) => {
    if (!value) return [];
    const url = /^\s*https?:/i.test(value) ? value : (accountPages.get(type) ?? '') + value;
    return {
      icon: { name: iconOf(type), fontSize: 24 },
      title: type ? type.charAt(0).toUpperCase() + type.slice(1) : value,
      actionIcon: 'link',
      action: () => openBrowser(url),
    };
  });

function iconOf(type: string) {
  switch (type) {
    case 'facebook':
    case 'instagram':
    case 'linkedin':
    case 'twitter':
    case 'youtube':
      return `icon-${type}` as const;
    default:
      return 'icon-link';
  }
}
