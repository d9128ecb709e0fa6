import type { Network } from '@zerlin/deployment';
import { hashMessage, isAddressEqual, recoverMessageAddress, type Address, type Hex } from 'viem';
import type { NetworkChain } from '../chain/index.ts';
import { Service } from '../server.ts';
import type { State } from '../state.ts';
import { claimsOf, signerOfToken } from './access-token.ts';
import type { BrandTransfers } from './brand-transfers.ts';
import { deferredTransfer } from './deferred-transfer.ts';

interface Subject {
  certificateId?: number | string;
  eventId?: number | string;
  messageId?: number | string;
}

/** An access token, or a signed text naming the subject. Its hash is `messageHash`, or `hash` for `message.read`. */
interface Proof {
  bearer?: string;
  message?: string;
  signature?: Hex;
  messageHash?: Hex;
  hash?: Hex;
}

interface Params extends Subject {
  json?: unknown;
  authentification?: Proof;
}

/** The types of a certificate's access keys on the chain: read, claim, proof. */
const keyTypes = [0, 1, 2];

/**
 * A brand's server. It stores the contents of certificates, events and messages and serves them over JSON-RPC
 * to authorised readers: the owner, a message's receiver, or the holder of a valid passphrase.
 */
export class IssuerServer extends Service {
  readonly #contents: Map<string, unknown>;
  readonly #published: Map<string, unknown>;

  constructor(chainOf: (network: Network) => Promise<NetworkChain>, state: State, transfers: BrandTransfers) {
    super();
    this.#contents = state.map('issuer contents');
    this.#published = state.map('issuer published');
    this.file('/published/*', ({ path }) => {
      const document = this.#published.get(path);
      return document ?? Response.json('There is no such document', { status: 404 });
    });
    this.on('POST', '/:network/deferred/transfer', async ({ params, body }) =>
      deferredTransfer(await chainOf(params['network'] as Network), transfers, body),
    );
    this.rpc('/:network', async ({ params, body }) => {
      const network = params['network'] as Network;
      const [kind, action] = body.method.split('.') as [string, string];
      const { json, authentification, ...subject } = body.params as Params;
      if (action === 'create') {
        this.keep(network, kind, subject, json);
        return true;
      }
      await assertMayRead(await chainOf(network), subject, authentification);
      const content = this.kept(network, kind, subject);
      if (!content) throw new Error(`There is no such ${kind}`);
      return kind === 'certificate' ? content : JSON.stringify(content); // the SDK accepts an object or JSON text
    });
  }

  keep(network: Network, kind: string, subject: Subject, content: unknown): void {
    this.#contents.set(contentKey(network, kind, subject), content);
  }

  kept(network: Network, kind: string, subject: Subject): unknown {
    return this.#contents.get(contentKey(network, kind, subject));
  }

  /** Serves a document publicly, at a path below `/published/`. */
  publish(path: string, document: unknown): void {
    this.#published.set(path, document);
  }

  /** The document that is published at a URL of this server, without a request. */
  documentAt(url: string): unknown {
    return this.#published.get(url.slice(url.indexOf('/published/')));
  }
}

const contentKey = (network: Network, kind: string, { certificateId, eventId, messageId }: Subject): string =>
  [network, kind, certificateId, eventId, messageId].join('/');

/** Throws unless the proof is signed by someone who may read the subject. */
async function assertMayRead(chain: NetworkChain, subject: Subject, proof: Proof = {}): Promise<void> {
  const { certificateId, messageId } = subject;
  const reader = await (proof.bearer
    ? signerOfTokenFor(certificateId, chain.network, proof.bearer)
    : signerOfProof(subject, proof));
  const entitled =
    messageId === undefined
      ? await Promise.all([
          chain.read('smartAsset', 'ownerOf', [certificateId]),
          ...keyTypes.map((type) => chain.read('smartAsset', 'tokenHashedAccess', [certificateId, type])),
        ])
      : [((await chain.read('message', 'messages', [messageId])) as unknown[])[2]];
  if (!entitled.some((address) => isAddressEqual(address as Address, reader))) {
    throw new Error(`${reader} has no right to read this`);
  }
}

/** Wallets also show strangers who they are, by a token for the certificate -1 or for none. It is no right to read. */
async function signerOfTokenFor(id: Subject['certificateId'], network: Network, token: string): Promise<Address> {
  const { chain, subId } = claimsOf(token);
  const isForIt = chain === network && subId !== undefined && String(subId) === String(id);
  if (!isForIt) throw new Error('This token is not for the certificate that is read');
  return signerOfToken(token);
}

function signerOfProof({ certificateId, messageId }: Subject, proof: Proof): Promise<Address> {
  const { message = '{}', signature, hash, messageHash = hash } = proof;
  const proven = JSON.parse(message) as Subject;
  const fits =
    messageId === undefined
      ? String(proven.certificateId) === String(certificateId)
      : String(proven.messageId) === String(messageId);
  if (!signature || !fits || messageHash !== hashMessage(message)) throw new Error('This proves no right to read');
  return recoverMessageAddress({ message, signature });
}
