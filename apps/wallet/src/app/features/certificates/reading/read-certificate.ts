import type { Network } from '@zerlin/deployment';
import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { queryPassport } from './passport-query';
import { readTimeout } from './read-timeout';

export interface CertificateToRead {
  network: Network;
  certificateId: number | string;
  passphrase?: string;
}

/**
 * Reads what a passport shows: content, issuer, owner, and whether the passphrase claims the certificate. As in the
 * SDK, a part that could not be read is absent.
 */
export const readCertificate = (wallet: ZerlinWallet, wanted: CertificateToRead): Promise<CertificateSummary> =>
  withTimeout(readTimeout, queryPassport(wallet, wanted));
