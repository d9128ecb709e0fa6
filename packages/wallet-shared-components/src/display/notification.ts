import type { CertificateSummary } from '@zerlin/zerlinjs';
import { brandDisplayMapper, type BrandIdentity } from './brand';
import type { Picture } from './certificate-display';
import { certificateDisplayMapper } from './certificate-mappers';

/** What a brand's message shows of its certificate and its sender. */
export interface NotificationEnrichment {
  productName: string;
  /** An empty text when the product has no picture. */
  image: Picture;
  smallBrandImage: string;
  bigBrandImage: string;
  brandName: string;
}

/** Null for a message whose certificate can't be shown. */
export function mapEnrichedNotification<Notification extends { issuer?: { identity?: BrandIdentity } }>(
  notification: Notification,
  certificate: CertificateSummary,
): (Notification & NotificationEnrichment) | null {
  const product = certificateDisplayMapper(certificate);
  if (!product || !certificate.content?.data || !certificate.issuer?.identity) return null;

  const { name, pictures, threeDimensionalMedias, videoMedias, brandLogoHeader } = product;
  const sender = brandDisplayMapper(notification.issuer?.identity);
  return {
    ...notification,
    productName: name,
    image: pictures[0] || threeDimensionalMedias?.[0]?.preview?.url || videoMedias?.[0]?.preview?.url || '',
    smallBrandImage: sender.squareLogo,
    bigBrandImage: brandLogoHeader,
    brandName: sender.brandname,
  };
}
