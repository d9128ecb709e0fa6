import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import type { CertificateToRead } from './read-certificate';

/**
 * Asks for what a passport shows. The early read of the web edition uses it without RxJS, which comes with Angular.
 * Whoever has a passphrase may claim the certificate, and its brand may have changed since how that is done.
 */
export const queryPassport = (
  { methods }: ZerlinWallet,
  { certificateId, passphrase }: CertificateToRead,
): Promise<CertificateSummary> =>
  methods.getCertificate(certificateId, passphrase, {
    content: passphrase ? { refreshIfChanged: true } : true,
    issuer: true,
    owner: true,
    isRequestable: true,
  });
