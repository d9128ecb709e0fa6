import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import type { CertificateToRead } from './read-certificate';

/** Asks for what a passport shows. The early read of the web edition uses it without RxJS, which comes with Angular. */
export const queryPassport = (
  { methods }: ZerlinWallet,
  { certificateId, passphrase }: CertificateToRead,
): Promise<CertificateSummary> =>
  methods.getCertificate(certificateId, passphrase, { content: true, issuer: true, owner: true, isRequestable: true });
