import type { CertificateLink, CertificateSummary, SendResult, ZerlinWallet } from '@zerlin/zerlinjs';

// Each binds a wallet to a certificate. Whoever gets the result can run it without knowing either.

/** Makes a link by which its owner proves to have the certificate. */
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

/** The host under which a brand wants its links; without one they have the network's. */
function linkHostOf({ issuer }: CertificateSummary): string | undefined {
  return issuer?.identity.data?.externalContents?.find(({ type }) => type === 'deepLinkDomain')?.url || undefined;
}
