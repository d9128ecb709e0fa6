import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import type { CertificateToRead } from './read-certificate';

/**
 * Asks for what a passport shows. The early read of the web edition uses it without RxJS, which comes with Angular.
 * With a passphrase the certificate can be claimed, and how that is done stands in its content: so a cached content must
 * be the latest one.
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
