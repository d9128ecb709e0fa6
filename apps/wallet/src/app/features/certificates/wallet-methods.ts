import type { CertificateLink, CertificateSummary, SendResult, ZerlinWallet } from '@zerlin/zerlinjs';

// Each function binds an SDK call to a wallet and a certificate, for components that know neither.

/** Creates a link that proves the ownership of the certificate. */
export function createCertificateProofLink(
  { methods }: ZerlinWallet,
  certificate: CertificateSummary,
  passphrase?: string,
): () => Promise<CertificateLink> {
  return () => methods.createCertificateProofLink(certificate.certificateId, passphrase, linkHostOf(certificate));
}

/** Makes a link by which somebody else can claim the certificate. */
export function createCertificateRequestOwnershipLink(
  { methods }: ZerlinWallet,
  certificate: CertificateSummary,
  passphrase?: string,
): () => Promise<CertificateLink> {
  return () =>
    methods.createCertificateRequestOwnershipLink(certificate.certificateId, passphrase, linkHostOf(certificate));
}

export function transferCertificate(
  { methods }: ZerlinWallet,
  { certificateId }: CertificateSummary,
  recipient: string,
): () => Promise<SendResult> {
  return () => methods.transfer(certificateId, recipient);
}

/** The brand's own host for certificate links. Without one the SDK uses the network's. */
function linkHostOf({ issuer }: CertificateSummary): string | undefined {
  return issuer?.identity.data?.externalContents?.find(({ type }) => type === 'deepLinkDomain')?.url || undefined;
}
