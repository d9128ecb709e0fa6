import type { CertificateLink, CertificateSummary, SendResult, ZerlinWallet } from '@zerlin/zerlinjs';
import { brandAuthenticityOf } from '@zerlinprivate/wallet-shared-components/display';
import { parseUrl } from '../../../core/helpers/parse-url';

// Each function binds an SDK call to a wallet and a certificate, for components that know neither.

export function createCertificateProofLink(
  wallet: ZerlinWallet,
  certificate: CertificateSummary,
  passphrase?: string,
): () => Promise<CertificateLink> {
  return () =>
    wallet.methods.createCertificateProofLink(certificate.certificateId, passphrase, linkHostOf(wallet, certificate));
}

/** Makes a link by which somebody else can claim the certificate. */
export function createCertificateRequestOwnershipLink(
  wallet: ZerlinWallet,
  certificate: CertificateSummary,
  passphrase?: string,
): () => Promise<CertificateLink> {
  return () =>
    wallet.methods.createCertificateRequestOwnershipLink(
      certificate.certificateId,
      passphrase,
      linkHostOf(wallet, certificate),
    );
}

export function transferCertificate(
  { methods }: ZerlinWallet,
  { certificateId }: CertificateSummary,
  recipient: string,
): () => Promise<SendResult> {
  return () => methods.transfer(certificateId, recipient);
}

/**
 * The brand's own host for certificate links. Undefined stands for the network's: the passphrase in a link would reach
 * a forger's host, and whoever reads a link takes an unknown host for one of `mainnet`.
 */
function linkHostOf({ configuration, utils }: ZerlinWallet, { issuer }: CertificateSummary): string | undefined {
  if (brandAuthenticityOf(issuer?.identity) !== 'genuine') return undefined;
  const host = issuer!.identity.data?.externalContents?.find(({ type }) => type === 'deepLinkDomain')?.url;
  const hostname = host && parseUrl(host.includes('://') ? host : `https://${host}`)?.hostname;
  if (!hostname) return undefined;
  return (utils.findChainFromHostname(hostname) ?? 'mainnet') === configuration.networkName ? host : undefined;
}
