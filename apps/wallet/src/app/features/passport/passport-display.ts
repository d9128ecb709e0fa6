import type { CertificateSummary } from '@zerlin/zerlinjs';
import {
  authenticityOf,
  certificateDisplayMapper,
  productNameOf,
  proseOf,
  recordsOf,
  type CertificateDisplay,
} from '@zerlinprivate/wallet-shared-components/display';
import { isScriptAddress } from '@zerlinprivate/wallet-shared-components/frame';
import { withoutPictures } from '@zerlinprivate/wallet-shared-components/tiles';
import { isLinkAllowed } from '../brand-links/allowed-links';

/** Removes the augmented-reality media, in place, unless the device can show them. */
export function cleanCertificate(certificate: CertificateSummary, canShowAr: boolean): CertificateSummary {
  const data = certificate.content?.data;
  if (!canShowAr && Array.isArray(data?.medias))
    data.medias = data.medias.filter((media) => media?.['mediaType'] !== 'AR');
  return certificate;
}

/** What a shared link has promised, and no brand can keep any more. It is not verified, and can't be claimed. */
export const refuted = ({ content, ...certificate }: CertificateSummary): CertificateSummary => ({
  ...certificate,
  content: content && { ...content, isUnchecked: false },
  isRequestable: false,
});

/** The texts and links of a certificate, without its pictures, films and logos. */
export function withoutMedia(certificate: CertificateSummary): CertificateSummary {
  const { content, issuer } = certificate;
  const { $schema, category, subCategory, name, model, serialnumber, ...more } = content?.data ?? {};
  const description = withoutPictures(proseOf(more['description']) ?? '');
  const data = {
    ...{ $schema, category, subCategory, name, model, serialnumber },
    // The page applies `proseOf` again. If that removed something, the text around it could join to a picture.
    description: proseOf(description) === description ? description : '',
    externalContents: recordsOf(more.externalContents).filter(({ type }) => type !== 'transparency'),
  };
  const identity = issuer && { ...issuer.identity, data: { name: issuer.identity.data?.name } };
  return {
    ...certificate,
    content: content && { ...content, data, raw: undefined },
    issuer: identity && { ...issuer, identity },
  };
}

/** Unreadable content, or one of an unknown schema, gives a placeholder with the true owner and mark. */
export function passportDisplayOf(certificate: CertificateSummary): CertificateDisplay {
  const { certificateId, content, owner, isRequestable } = certificate;
  const record = certificateDisplayMapper(certificate) ?? certificateDisplayMapper()!;
  const authenticity = authenticityOf(certificate);
  const links = record.links.filter((link) => isLinkAllowed(link, { certificateId, authenticity }));
  const display = withoutForgeries({ ...record, links, name: productNameOf(record.name, certificateId) });
  // `fallbackClaim` replaces the footer's way to the app. A forger's could lead to another app, under the same words.
  const isBrandsOwn = content?.isAuthentic && authenticity !== 'notGenuine';
  const { url: wayToClaim } = display.fallbackClaim ?? {};
  const canLeadElsewhere = isBrandsOwn && wayToClaim?.trim() && !isScriptAddress(wayToClaim);
  if (!display.inError) return canLeadElsewhere ? display : { ...display, fallbackClaim: undefined };
  return {
    ...display,
    isOwner: !!owner?.isOwner,
    isRequestable: !!content?.data && !!isRequestable && !owner?.isOwner,
    isCertificateValid: authenticity === 'genuine',
    isUnchecked: authenticity === 'unknown',
  };
}

/**
 * The wallet congratulates on a seal in its own words, so an unverified brand's certificate shows none. Nor does a forgery
 * have a frame for the owner's photos, which would open as a page of the wallet.
 */
function withoutForgeries(display: CertificateDisplay): CertificateDisplay {
  if (display.isCertificateValid) return display;
  const { isUnchecked, otherMedias } = display;
  const withoutFrame = otherMedias?.filter(({ type }) => type !== 'shareOverlay');
  return { ...display, pgeneve: '', swissmade: '', otherMedias: isUnchecked ? otherMedias : withoutFrame };
}
