import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import {
  textOf,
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
      title: string;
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
  isIdentityAuthentic: boolean;
  isIdentityVerified: boolean;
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
  isContentAuthentic: boolean;
  identity: ProductIdentity | null;
}

/** Stub. */
export function certificateSummaryMapper({
  certificateId,
  content,
  owner,
  isRequestable,
}: CertificateSummary): ProductSummary {
  return {
    id: certificateId,
    name: textOf(content?.data?.['name']) || 'item name is missing',
    description: null,
    model: null,
    medias: [],
    isPassport: false,
    isOwner: owner?.isOwner ?? null,
    isRequestable,
    externalContents: [],
    transparencyItems: [],
    serialNumber: null,
    isContentAuthentic: content?.isAuthentic === true,
    identity: null,
  };
}

/** The one verdict: the content is unaltered, and so is the identity of an approved issuer. */
export const isProductAuthentic = ({ isContentAuthentic, identity }: ProductSummary): boolean =>
  isContentAuthentic && !!identity?.isIdentityAuthentic && identity.isIdentityVerified;
