import type { CertificateSummary } from '@zerlin/zerlinjs';
import {
  authenticityOf,
  brandAuthenticityOf,
  certificateDisplayMapper,
  productNameOf,
  provingLinkTypes,
  type CertificateDisplay,
} from '@zerlinprivate/wallet-shared-components/display';

/** Removes the augmented-reality media, in place, unless the device can show them. */
export function cleanCertificate(certificate: CertificateSummary, canShowAr: boolean): CertificateSummary {
  const data = certificate.content?.data;
  if (!canShowAr && Array.isArray(data?.medias))
    data.medias = data.medias.filter((media) => media?.['mediaType'] !== 'AR');
  return certificate;
}

/** The certificate as it is known after another read. A part that could not be read this time keeps its last value. */
export function withKnownParts(shown: CertificateSummary | undefined, read: CertificateSummary): CertificateSummary {
  if (!shown) return read;
  // A brand that has lost its approval is not genuine any more, even if nothing else of it could be read.
  const isIssuerKnown = brandAuthenticityOf(read.issuer?.identity) !== 'unknown' || !isRead(shown.issuer?.identity);
  return {
    ...shown,
    ...read,
    content: isRead(read.content) || !isRead(shown.content) ? (read.content ?? shown.content) : shown.content,
    issuer: isIssuerKnown ? (read.issuer ?? shown.issuer) : shown.issuer,
    owner: read.owner ?? shown.owner,
    isRequestable: read.isRequestable ?? shown.isRequestable,
  };
}

const isRead = (part?: { data?: unknown; isUnchecked?: boolean }): boolean => !!part?.data && !part.isUnchecked;

/** Content that is unreadable or of an unknown schema gives a placeholder, which still tells the true owner and mark. */
export function passportDisplayOf(certificate: CertificateSummary): CertificateDisplay {
  const { certificateId, content, owner, isRequestable } = certificate;
  const record = certificateDisplayMapper(certificate) ?? certificateDisplayMapper()!;
  const display = withoutForgeries({ ...record, name: productNameOf(record.name, certificateId) });
  if (!display.inError) return content?.isAuthentic ? display : { ...display, fallbackClaim: undefined };
  const authenticity = authenticityOf(certificate);
  return {
    ...display,
    isOwner: !!owner?.isOwner,
    isRequestable: !!content?.data && !!isRequestable && !owner?.isOwner,
    isCertificateValid: authenticity === 'genuine',
    isUnchecked: authenticity === 'unknown',
  };
}

/**
 * An unverified brand's certificate loses its seals, on which the wallet congratulates in its own words, and the links
 * that send a proof or an access token of the owner.
 */
function withoutForgeries(display: CertificateDisplay): CertificateDisplay {
  if (display.isCertificateValid) return display;
  const links = display.links?.filter(({ type = '' }) => !provingLinkTypes.has(type));
  return { ...display, links, pgeneve: '', swissmade: '' };
}
