import type { Verify } from '@walletconnect/types';
import * as v from 'valibot';
import { parseUrl } from '../../../core/helpers/parse-url';
import { siteHost } from '../modals/site';

/** How an app describes itself. */
export interface Peer {
  name: string;
  /** Where the app is, if WalletConnect knows that, or else where it says it is. */
  url: string;
  /** The host of `url`, if WalletConnect vouches that the app is there, and knows of no scam. */
  site?: string;
}

const text = v.fallback(v.string(), '');
const Client = v.object({ metadata: v.object({ name: text, url: text }) });

/** Reads what a client of the library tells of its app. What is missing or of the wrong type is empty. */
export function readPeer(client: unknown, context?: Verify.Context): Peer {
  const { success, output } = v.safeParse(Client, client);
  if (!success) return { name: '', url: '' };
  const { name, url } = output.metadata;
  const { validation, isScam, origin = '' } = context?.verified ?? {};
  // Where the app gives no whole address, the library knows the origin and still says "UNKNOWN".
  const isThere = validation === 'VALID' || origin === `https://${url}`;
  return { name, url: origin || url, site: isThere && !isScam ? parseUrl(origin)?.hostname : undefined };
}

/** The host of an app's site. */
export const websiteOf = ({ url }: Peer): string => siteHost(url);
