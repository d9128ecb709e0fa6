import type { IdentityDocument } from '@zerlin/zerlinjs';
import { brandName, mediasOf, type BrandIdentity } from '@zerlinprivate/wallet-shared-components/brand';

/** One tile of the collection. What the brand has not published is missing. */
export interface CollectionItem {
  brandAddress: string;
  /** Undefined while not known. */
  isApproved?: boolean;
  /** Nothing but a shared link says that the wallet will get something of it. */
  isUnchecked?: boolean;
  brandName?: string;
  brandHomePicture?: string;
  brandLogoHeader?: string;
  brandLogoSquare?: string;
  /** How many of its certificates or badges the wallet holds. */
  count: number;
}

interface HeldIssuer {
  issuer: BrandIdentity & { address: string };
  isApproved?: boolean;
  isUnchecked?: boolean;
  certificatesCount: number;
}

export const collectionListMapper = (issuers: readonly HeldIssuer[] = []): CollectionItem[] =>
  issuers.map(mapIssuerToCollectionItem);

export function mapIssuerToCollectionItem({
  issuer,
  isApproved,
  isUnchecked,
  certificatesCount,
}: HeldIssuer): CollectionItem {
  const pictures = issuer.data?.pictures;
  return {
    brandAddress: issuer.address,
    isApproved,
    isUnchecked,
    brandName: brandName(issuer),
    brandHomePicture: findPictureByType(pictures, 'brandHomePicture'),
    brandLogoHeader: findPictureByType(pictures, 'brandLogoHeader'),
    brandLogoSquare: findPictureByType(pictures, 'brandLogoSquare'),
    count: certificatesCount,
  };
}

export const findPictureByType = (pictures: IdentityDocument['pictures'], type: string): string | undefined =>
  mediasOf(pictures).find((picture) => picture.type === type)?.url;
