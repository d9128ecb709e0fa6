import { parseUrl } from '../../../core/helpers/parse-url';
import type { PeerMeta } from './session-record';

/** What an app calls its site. Nothing proves it in this version, so no modal shows a verified mark or a logo. */
export const websiteOf = (peerMeta: PeerMeta | null): string =>
  parseUrl(peerMeta?.url ?? '')?.hostname || peerMeta?.name || '';
