import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import {
  authenticityMarks,
  brandDescription,
  brandExternalContent,
  brandImageLogo,
  brandName,
  brandSocialmedia,
  defaultImages,
  fileAddressOf,
  lineOf,
  linksOf,
  mediasOf,
  proseOf,
  recordsOf,
  schemaOf,
  shownIssuer,
  typedValuesOf,
  verdictOn,
  type Authenticity,
  type AuthenticityMarks,
  type BrandIdentity,
  type ExternalContent,
  type Media,
  type TransparencyItem as ContentTransparencyItem,
  type TypedValue,
} from '@zerlinprivate/wallet-shared-components/display';

/** A statement about how a product was made: from a document that the brand links (v1), or from the content (v2). */
export type TransparencyItem =
  | {
      transparencyType: 'v1';
      type?: string;
      avatar?: string;
      title?: string;
      subtitle?: string;
      /** `htmlPage` is a brand's markup. */
      detail?: { htmlPage?: string; description?: string };
    }
  | (ContentTransparencyItem & { transparencyType: 'v2' });

/** The issuer of a product. The pictures are addresses, and empty if there is none. */
export interface ProductIdentity {
  address?: string;
  brandName: string | null;
  /** May hold markup. */
  brandDescription: string | null;
  brandLogoHeaderReversed: string;
  brandLogoHeader: string;
  certificateBackgroundPicture: string;
  brandLogoSquare: string;
  externalContents: ExternalContent[];
  socialMedias: TypedValue[];
  itemBackgroundPicture: string;
  // Undefined if it could not be checked.
  isIdentityAuthentic?: boolean;
  isIdentityVerified?: boolean;
}

/** A certificate or a badge as the redesigned screens show it. */
export interface ProductSummary {
  id: ZerlinTokenId;
  name: string;
  /** May hold markup. */
  description: string | null;
  model: string | null;
  medias: Media[];
  /** The certificate stands for a physical product. */
  isPassport: boolean;
  /** Null while the owner is unknown. */
  isOwner: boolean | null;
  isRequestable?: boolean;
  externalContents: ExternalContent[];
  /** Empty until they are read: that takes requests. */
  transparencyItems: TransparencyItem[];
  serialNumber: TypedValue[] | null;
  /** Undefined if it could not be checked. */
  isContentAuthentic?: boolean;
  identity: ProductIdentity | null;
}

/** Reads nothing from the network, so the transparency documents are not in it. */
export function certificateSummaryMapper(certificate: CertificateSummary): ProductSummary {
  const { certificateId, content, owner, isRequestable } = certificate;
  const issuer = shownIssuer(certificate);
  const data = content?.data;
  const marks = authenticityMarks(certificate);
  return {
    id: certificateId,
    name: lineOf(data?.['name']) || 'item name is missing',
    description: proseOf(data?.['description']) ?? null,
    model: lineOf(data?.['model']) ?? null,
    medias: getCertificateMedias(certificate),
    isPassport: !!data && data['subCategory'] !== 'Digital Asset',
    isOwner: owner?.isOwner ?? null,
    isRequestable,
    externalContents: linksOf(data?.externalContents),
    transparencyItems: [],
    serialNumber: data ? typedValuesOf(data['serialnumber']) : null,
    isContentAuthentic: marks.isCertificateAuthentic,
    identity: issuer
      ? {
          ...mapBrand(issuer),
          isIdentityAuthentic: marks.isBrandAuthentic,
          isIdentityVerified: marks.isBrandVerified,
        }
      : null,
  };
}

function getCertificateMedias(certificate: CertificateSummary): Media[] {
  const data = certificate.content?.data;
  // Under another schema `picture` is not sealed, and a server could have added it.
  const mainPicture = schemaOf(certificate) === 'asset' ? data?.['picture'] : undefined;
  const sources = [mainPicture, ...recordsOf(data?.['pictures']).map(({ src }) => src)];
  const pictures = [...new Set(sources.flatMap((source) => fileAddressOf(source) || []))];
  if (!pictures.length) return mediasOf(data?.medias);
  return pictures.map((url, index) => ({ type: 'product', mediaType: 'picture', url, order: index + 1 }));
}

/** An identity without its marks of authenticity. */
export function mapBrand(identity: BrandIdentity): Omit<ProductIdentity, 'isIdentityAuthentic' | 'isIdentityVerified'> {
  const picture = (...types: string[]) => brandImageLogo(identity, types);
  return {
    address: identity.address,
    brandName: brandName(identity) ?? null,
    brandDescription: brandDescription(identity) ?? null,
    brandLogoHeaderReversed: picture('brandLogoHeaderReversed', 'brandLogoHeader') || `/${defaultImages.logoWhite}`,
    brandLogoHeader: picture('brandLogoHeader'),
    certificateBackgroundPicture: picture('certificateBackgroundPicture'),
    brandLogoSquare: picture('brandLogoSquare'),
    externalContents: brandExternalContent(identity) ?? [],
    socialMedias: brandSocialmedia(identity) ?? [],
    itemBackgroundPicture: picture('itemBackgroundPicture'),
  };
}

export const marksOf = ({
  isContentAuthentic,
  identity,
}: Pick<ProductSummary, 'isContentAuthentic'> & { identity: Partial<ProductIdentity> | null }): AuthenticityMarks => ({
  isCertificateAuthentic: isContentAuthentic,
  isBrandVerified: identity?.isIdentityVerified,
  isBrandAuthentic: identity?.isIdentityAuthentic,
});

export const authenticityOfProduct = (product: ProductSummary): Authenticity => verdictOn(marksOf(product));

export const isProductAuthentic = (product: ProductSummary): boolean => authenticityOfProduct(product) === 'genuine';
