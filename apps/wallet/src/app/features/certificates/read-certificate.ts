import type { Network } from '@zerlin/deployment';
import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { withTimeout } from '../../core/helpers/with-timeout';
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
export async function readCertificate(
  wallet: ZerlinWallet,
  { certificateId, passphrase }: CertificateToRead,
): Promise<CertificateSummary> {
  const query = { content: true, issuer: true, owner: true, isRequestable: true };
  const [certificate, isApproved] = await Promise.all([
    withTimeout(readTimeout, wallet.methods.getCertificate(certificateId, passphrase, query)),
    withTimeout(readTimeout, isIssuerApproved(wallet, certificateId)).catch(() => undefined),
  ]);
  const { issuer } = certificate;
  if (isApproved === undefined || !issuer?.identity.data) return certificate;
  const identity = { ...issuer.identity, isApproved };
  return { ...certificate, issuer: { ...issuer, identity, isIdentityVerified: isApproved } };
}

/** The SDK caches the approval with the identity, without an expiry, but the maker can withdraw it at any time. */
async function isIssuerApproved({ contracts }: ZerlinWallet, certificateId: number | string): Promise<boolean> {
  const issuer = await contracts.smartAssetContract.methods.issuerOf(String(certificateId)).call();
  return contracts.identityContract.methods.addressIsApproved(issuer).call();
}
