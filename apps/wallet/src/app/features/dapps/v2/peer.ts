import * as v from 'valibot';

/** How an app describes itself. None of it is checked by anybody. */
export interface Peer {
  name: string;
  url: string;
  logo?: string;
}

const text = v.fallback(v.string(), '');
const Metadata = v.fallback(v.object({ name: text, url: text, icons: v.fallback(v.array(v.unknown()), []) }), {
  name: '',
  url: '',
  icons: [],
});

/** What is missing or of the wrong type is empty. */
export function readPeer(metadata: unknown): Peer {
  const { name, url, icons } = v.parse(Metadata, metadata);
  const [logo] = icons;
  return { name, url, logo: typeof logo === 'string' ? logo : undefined };
}
