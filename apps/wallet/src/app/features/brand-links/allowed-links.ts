import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { actsForOwner, type Authenticity, type ExternalContent } from '@zerlinprivate/wallet-shared-components/display';
import { isActionLink, parseActionLink } from './action-link';

/** The product on which a link stands. */
export interface LinkedProduct {
  certificateId: ZerlinTokenId;
  authenticity: Authenticity;
}

/** A product that is not known to be genuine may only ask for itself. Any other link of it is neither shown nor opened. */
export function isLinkAllowed({ type, url = '' }: ExternalContent, product: LinkedProduct): boolean {
  const { authenticity, certificateId: tappedId } = product;
  if (authenticity === 'genuine') return true;
  if (actsForOwner(type)) return false;
  return !isActionLink(url) || String(parseActionLink(url, tappedId).certificateId) === String(tappedId);
}
