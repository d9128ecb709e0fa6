import type { CertificateLink, CertificateSummary, SendResult, ZerlinWallet } from '@zerlin/zerlinjs';

// What the modals of a certificate run when the user asks for it; they know nothing of wallets.

/** Writes a link that proves who owns the certificate. */
export const createCertificateProofLink =
  (wallet: ZerlinWallet, certificate: CertificateSummary, passphrase?: string) => (): Promise<CertificateLink> =>
    wallet.methods.createCertificateProofLink(...linkOf(certificate, passphrase));

/** Writes a link by which somebody else can claim the certificate. */
export const createCertificateRequestOwnershipLink =
  (wallet: ZerlinWallet, certificate: CertificateSummary, passphrase?: string) => (): Promise<CertificateLink> =>
    wallet.methods.createCertificateRequestOwnershipLink(...linkOf(certificate, passphrase));

export const transferCertificate =
  (wallet: ZerlinWallet, { certificateId }: CertificateSummary, to: string) =>
  (): Promise<SendResult> =>
    wallet.methods.transfer(Number(certificateId), to);

/** A brand may have its links open on a host of its own. */
function linkOf({ certificateId, issuer }: CertificateSummary, passphrase?: string) {
  const domain = issuer?.identity.data?.externalContents?.find(({ type }) => type === 'deepLinkDomain');
  return [Number(certificateId), passphrase, domain?.url] as const;
}
