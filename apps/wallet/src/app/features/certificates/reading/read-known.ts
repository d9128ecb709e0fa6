import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import type { CertificateToRead } from './read-certificate';

/**
 * What the phone knows of a product that the collection lists: its marks are those of the last check. That the wallet still
 * owns it is only assumed. Rejects if the phone doesn't know the product, or its brand's approval is not the given one.
 */
export async function readKnown(
  { address, methods }: ZerlinWallet,
  { certificateId }: CertificateToRead,
  isApproved: boolean | undefined,
): Promise<CertificateSummary> {
  const query = { content: true, issuer: { lastApproval: true } };
  const known = await methods.getCertificate(certificateId, undefined, query);
  if (!known.content?.data || !known.issuer) throw new Error('The phone does not know this product');
  if (known.issuer.identity.isApproved !== isApproved) throw new Error('The approval may have changed');
  return { ...known, owner: { address, publicKey: address, isOwner: true } };
}
