import {
  doubtfulProseOf,
  fileAddressOf,
  lineOf,
  parseBadgeTime,
  type BrandIdentity,
} from '@zerlinprivate/wallet-shared-components/display';
import type { MediaCarouselItem } from '../../core/ui/kit/media/media-carousel-item';
import { mapBrand, type ProductSummary } from '../certificates/product-summary/product-summary';
import type { PoapNft } from './poap-records';

/** A badge as the redesigned passport shows it. */
export interface BadgeSummary extends ProductSummary {
  /** The days of the badge's event. */
  startDate?: Date;
  endDate?: Date;
}

export interface PoapCertificate {
  poapNft: PoapNft;
  /** The identity of the badges' issuer, which all badges share. */
  identity: BrandIdentity;
}

/** Never authentic: nobody has checked what the badge service says. */
export function poapCertificateSummaryMapper({ poapNft, identity }: PoapCertificate): BadgeSummary {
  const { tokenId, id, claimed, event } = poapNft;
  const picture = fileAddressOf(event.image_url);
  return {
    id: String(tokenId ?? id ?? ''),
    name: lineOf(event.name) || `#${tokenId ?? id ?? ''}`,
    description: doubtfulProseOf(event.description) ?? null,
    model: null,
    medias: picture ? [{ type: 'picture', mediaType: 'picture', url: picture }] : [],
    isPassport: false,
    isOwner: null,
    isRequestable: !claimed,
    externalContents: event.event_url ? [{ title: 'Website', url: event.event_url, type: 'website', order: 0 }] : [],
    transparencyItems: [],
    serialNumber: null,
    isContentAuthentic: false,
    identity: { ...mapBrand(identity), isIdentityAuthentic: false, isIdentityVerified: false },
    startDate: dateOf(event.start_date),
    endDate: dateOf(event.end_date),
  };
}

/** Undefined for a text that is no date. */
function dateOf(text?: string): Date | undefined {
  const time = parseBadgeTime(text);
  return Number.isNaN(time) ? undefined : new Date(time);
}

export const getMediaCarouselItemFromPoapCertificate = ({ medias }: ProductSummary): MediaCarouselItem[] =>
  medias.map(({ url }, order) => ({ type: 'picture', url, order }));
