import { siteHost } from '../modals/site';
import type { PeerMeta } from './session-record';

/** The host of an app's site. Nothing proves it in this version, so no modal shows a verified mark or a logo. */
export const websiteOf = (peerMeta: PeerMeta | null): string => siteHost(peerMeta?.url ?? '');
