import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import {
  provingLinkTypes,
  type Authenticity,
  type ExternalContent,
} from '@zerlinprivate/wallet-shared-components/display';
import { isActionLink, parseActionLink } from './action-link';

/** Whoever gets their addresses can act for the owner: by a proof, an access token, or a permission for the rooms. */
const reservedTypes: ReadonlySet<unknown> = new Set([...provingLinkTypes, 'mivexLink']);

/** The product on which a link stands. */
export interface LinkedProduct {
  certificateId: ZerlinTokenId;
  authenticity: Authenticity;
}

/** A product that is not known to be genuine may only ask for itself. Any other link of it is neither shown nor opened. */
export function isLinkAllowed({ type, url = '' }: ExternalContent, product: LinkedProduct): boolean {
  const { authenticity, certificateId: tappedId } = product;
  if (authenticity === 'genuine') return true;
  if (reservedTypes.has(type)) return false;
  return !isActionLink(url) || String(parseActionLink(url, tappedId).certificateId) === String(tappedId);
}
