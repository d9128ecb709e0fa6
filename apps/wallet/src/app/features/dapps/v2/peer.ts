import type { Verify } from '@walletconnect/types';
import * as v from 'valibot';

/** How an app describes itself. */
export interface Peer {
  name: string;
  url: string;
  logo?: string;
  /** WalletConnect knows that the app is at another address, or that it is a scam. */
  isImpostor?: boolean;
}

const text = v.fallback(v.string(), '');
const Metadata = v.object({ name: text, url: text, icons: v.fallback(v.array(v.unknown()), []) });
const Client = v.object({ metadata: Metadata });

/** Reads what a client of the library tells of its app. What is missing or of the wrong type is empty. */
export function readPeer(client: unknown, context?: Verify.Context): Peer {
  const { success, output } = v.safeParse(Client, client);
  if (!success) return { name: '', url: '' };
  const { name, url, icons } = output.metadata;
  const [logo] = icons;
  const { validation, isScam } = context?.verified ?? {};
  const isImpostor = validation === 'INVALID' || isScam === true;
  return { name, url, logo: typeof logo === 'string' ? logo : undefined, isImpostor };
}
