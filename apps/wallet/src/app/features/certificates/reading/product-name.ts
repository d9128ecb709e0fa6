import type { ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { authenticityOf, lineOf } from '@zerlinprivate/wallet-shared-components/display';
import { plainName } from '../../../core/helpers/plain-name';

/**
 * What a toast can call a product. Undefined unless it is known to be genuine: a forger can send a certificate and take
 * it back, and would choose what the toast says.
 */
export async function genuineProductName(
  { methods }: ZerlinWallet,
  certificateId: ZerlinTokenId,
): Promise<string | undefined> {
  const certificate = await methods.getCertificate(certificateId, undefined, { content: true, issuer: true });
  const name = lineOf(certificate.content?.data?.['name']);
  return name && authenticityOf(certificate) === 'genuine' ? plainName(name) : undefined;
}
