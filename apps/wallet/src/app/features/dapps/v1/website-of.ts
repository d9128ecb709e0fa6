import { siteHost, siteName } from '../modals/site';
import type { PeerMeta } from './session-record';

/** What an app calls its site. Nothing proves it in this version, so no modal shows a verified mark or a logo. */
export const websiteOf = (peerMeta: PeerMeta | null): string => siteName(siteHost(peerMeta?.url ?? ''), peerMeta?.name);
