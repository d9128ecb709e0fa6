import * as v from 'valibot';

/** How an app describes itself. None of it is checked by anybody. */
export interface Peer {
  name: string;
  url: string;
  logo?: string;
}

const text = v.fallback(v.string(), '');
const Metadata = v.object({ name: text, url: text, icons: v.fallback(v.array(v.unknown()), []) });
const Client = v.object({ metadata: Metadata });

/** Reads what a client of the library tells of its app. What is missing or of the wrong type is empty. */
export function readPeer(client: unknown): Peer {
  const { success, output } = v.safeParse(Client, client);
  if (!success) return { name: '', url: '' };
  const { name, url, icons } = output.metadata;
  const [logo] = icons;
  return { name, url, logo: typeof logo === 'string' ? logo : undefined };
}
