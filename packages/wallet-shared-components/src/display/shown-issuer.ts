import type { CertificateSummary, IdentitySummary } from '@zerlin/zerlinjs';
import { authenticityOf } from './authenticity';
import { mediasOf } from './entries';

/**
 * The issuer of a certificate as its passport shows it. A logo is a mark too, and anybody can copy one: a product that is
 * not genuine has only its brand's name. While that is not known, the logo stays.
 */
export function shownIssuer(certificate?: CertificateSummary): IdentitySummary | undefined {
  const identity = certificate?.issuer?.identity;
  if (!identity?.data || authenticityOf(certificate) !== 'notGenuine') return identity;
  const pictures = mediasOf(identity.data.pictures).flatMap(({ type, url }) =>
    type && url && !type.startsWith('brandLogo') ? [{ type, url }] : [],
  );
  return { ...identity, data: { ...identity.data, pictures } };
}
