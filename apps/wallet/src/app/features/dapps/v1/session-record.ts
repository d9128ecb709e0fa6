import * as v from 'valibot';
import { parseUri } from '../wallet-connect-link';
import { farewellKey, sessionKey } from './stored-keys';

const text = v.fallback(v.pipe(v.string(), v.maxLength(1000)), '');

/** How an app describes itself to its peer. Peers send anything: what is not as expected, or too long, is empty. */
export const PeerMeta = v.object({
  url: text,
  icons: v.pipe(
    v.fallback(v.array(text), []),
    v.transform((icons) => icons.slice(0, 1)), // the others are never shown
  ),
  name: text,
  description: text,
});
export type PeerMeta = v.InferOutput<typeof PeerMeta>;

export const nullableMeta = v.fallback(v.nullable(PeerMeta), null);

/** The session in the format of the protocol's usual client, whose records the wallet must be able to read. */
export const SessionRecord = v.object({
  connected: v.boolean(),
  accounts: v.array(v.string()),
  chainId: v.number(),
  bridge: v.string(),
  /** Encrypts all messages of the session. */
  key: v.pipe(v.string(), v.regex(/^[\da-f]{64}$/i)),
  clientId: v.string(),
  clientMeta: nullableMeta,
  peerId: v.string(),
  peerMeta: nullableMeta,
  /** The id of the session request, or 0 before it has arrived. */
  handshakeId: v.number(),
  handshakeTopic: v.string(),
  /** Encrypted messages that the bridge has not confirmed. Only this wallet writes them. */
  unsent: v.fallback(v.array(v.string()), []),
});
export type SessionRecord = v.InferOutput<typeof SessionRecord>;

/** The session that a code offers: `wc:<topic>@1?bridge=<address>&key=<hex>`. */
export function sessionOfUri(uri: string, clientMeta: PeerMeta): SessionRecord {
  const query = new URLSearchParams(uri.split('?')[1]);
  const session = {
    ...{ connected: false, accounts: [], chainId: 0, peerId: '', peerMeta: null, handshakeId: 0, unsent: [] },
    ...{ clientId: crypto.randomUUID(), clientMeta, handshakeTopic: parseUri(uri).topic },
    ...{ bridge: query.get('bridge') ?? '', key: query.get('key') ?? '' },
  };
  // Not the parser's own error, which would quote the key.
  if (!v.is(SessionRecord, session)) throw new Error('This code of WalletConnect 1 is incomplete');
  return session;
}

/** In characters. An app decides how many answers it gets, and must not fill the storage. */
const longestUnsent = 100_000;

export function readSession(): SessionRecord | undefined {
  const stored = v.safeParse(v.pipe(v.string(), v.parseJson(), SessionRecord), localStorage.getItem(sessionKey));
  return stored.success ? stored.output : undefined;
}

export function storeSession(session: SessionRecord): void {
  const unsent = session.unsent.join('').length < longestUnsent ? session.unsent : [];
  store(sessionKey, { ...session, unsent });
}

function store(key: string, value: object): void {
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch (error) {
    // If the storage is full, the session only lasts until the wallet is closed.
    console.warn('Could not store the session with a connected app', error);
  }
}

/** The message that tells an app of its session's end, until the bridge has received it. */
const Farewell = v.object({ bridge: v.string(), unsent: v.array(v.string()) });
export type Farewell = v.InferOutput<typeof Farewell>;

export function readFarewell(): Farewell | undefined {
  const stored = v.safeParse(v.pipe(v.string(), v.parseJson(), Farewell), localStorage.getItem(farewellKey));
  return stored.success ? stored.output : undefined;
}

/** Only the last message: an app decides how many answers it gets, and no longer waits for them. */
export function storeFarewell({ bridge, unsent }: Farewell): void {
  if (unsent.length) store(farewellKey, { bridge, unsent: unsent.slice(-1) });
  else localStorage.removeItem(farewellKey);
}

export const forgetSession = (): void => localStorage.removeItem(sessionKey);
