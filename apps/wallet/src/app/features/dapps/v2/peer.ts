import type { Verify } from '@walletconnect/types';
import * as v from 'valibot';

/** How an app describes itself. */
export interface Peer {
  name: string;
  url: string;
  /** WalletConnect knows that the app is at another address, or that it is a scam. */
  isImpostor?: boolean;
}

const text = v.fallback(v.string(), '');
const Client = v.object({ metadata: v.object({ name: text, url: text }) });

/** Reads what a client of the library tells of its app. What is missing or of the wrong type is empty. */
export function readPeer(client: unknown, context?: Verify.Context): Peer {
  const { success, output } = v.safeParse(Client, client);
  if (!success) return { name: '', url: '' };
  const { name, url } = output.metadata;
  const { validation, isScam, origin = url } = context?.verified ?? {};
  // Where the app gives no whole address, the library knows the origin and still says "UNKNOWN".
  const isElsewhere = validation === 'UNKNOWN' && ![url, `https://${url}`].includes(origin);
  return { name, url, isImpostor: validation === 'INVALID' || isElsewhere || isScam === true };
}
