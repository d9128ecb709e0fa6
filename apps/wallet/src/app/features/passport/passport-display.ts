import type { CertificateSummary } from '@zerlin/zerlinjs';
import {
  certificateDisplayMapper,
  isCertificateValid,
  type CertificateDisplay,
} from '@zerlinprivate/wallet-shared-components/display';

const provingLinkTypes = ['proofLinkAction', 'zerlinAccessTokenAuthLink'];

/** Removes the augmented-reality media, in place, unless the device can show them. */
export function cleanCertificate(certificate: CertificateSummary, canShowAr: boolean): CertificateSummary {
  const data = certificate.content?.data;
  if (!canShowAr && Array.isArray(data?.medias))
    data.medias = data.medias.filter((media) => media?.['mediaType'] !== 'AR');
  return certificate;
}

/** Content that is unreadable or of an unknown schema gives a placeholder, which still tells the true owner and mark. */
export function passportDisplayOf(certificate: CertificateSummary): CertificateDisplay {
  const { certificateId, content, owner, isRequestable } = certificate;
  const display = withoutFalseSeals(certificateDisplayMapper(certificate) ?? certificateDisplayMapper()!);
  if (!display.inError) return content?.isAuthentic ? display : withoutProvingLinks(display);
  return {
    ...display,
    name: `#${certificateId}`,
    isOwner: !!owner?.isOwner,
    isRequestable: !!content?.data && !!isRequestable && !owner?.isOwner,
    isCertificateValid: isCertificateValid(certificate),
  };
}

/** The wallet congratulates on a seal in its own words, so it does not take the word of an unverified brand. */
function withoutFalseSeals(display: CertificateDisplay): CertificateDisplay {
  return display.isCertificateValid ? display : { ...display, pgeneve: '', swissmade: '' };
}

/** These addresses get a proof or an access token of the owner, so they must not be a forger's. */
function withoutProvingLinks(display: CertificateDisplay): CertificateDisplay {
  const links = display.links?.filter(({ type = '' }) => !provingLinkTypes.includes(type));
  return { ...display, links, fallbackClaim: undefined };
}
