import type { SchemaNode } from '@quillon/cert';
import * as v from 'valibot';
import type { TransactionOptions } from '../../../../models/contracts.ts';
import type { IssuerDocument } from '../../../../models/documents.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import type { ChainClient } from '../../../libs/chain-client/chain-client.ts';
import { askAhead } from '../../../libs/promise/ask-ahead.ts';
import { memoizeFetch } from '../../../libs/promise/memoize-fetch.ts';
import { countSends } from '../../../libs/promise/queue-transaction.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import { getRandomCharacter, getRandomInt } from '../../../libs/random.ts';
import { recoverSigner } from '../../../libs/signed-message.ts';
import { simplifiedParsedURL } from '../../../libs/url.ts';
import { Service } from '../../service.ts';
import { cert, cleanObject } from './imprint.ts';
import { createLink, findChainFromHostname, findHostNameInConfig, isRightChain, readLink } from './links.ts';
import { prepareTransaction, readTerms } from './prepare-transaction.ts';
import { signProofForRequestToken, signProofForRpc } from './proofs.ts';

/** Milliseconds. The reader of a document waits for its schema after the document itself. */
const schemaTimeout = 12_000;
/** Milliseconds for which a schema is not fetched again. Its address may get a mended one. */
const schemaLifetime = 10_000;

const SchemaOfObject = v.looseObject({
  type: v.literal('object'),
  properties: v.pipe(
    v.looseObject({}),
    v.check((members) => Object.keys(members).length > 0),
  ),
});

/** Whether a reply is the schema of an object. No other schema can give a document an imprint. */
export const isSchema = (reply: unknown): reply is SchemaNode => v.is(SchemaOfObject, reply);

async function readSchema(address: string, reply: Promise<unknown>): Promise<SchemaNode> {
  const schema = await withTimeout(schemaTimeout, reply);
  if (!isSchema(schema)) throw new Error(`There is no JSON schema at ${address}`);
  return schema;
}

/** Links, passphrases, signed proofs, imprints. */
export class UtilsService extends Service<'chain' | 'configuration' | 'wallet' | 'http' | 'gasStation'> {
  get web3(): ChainClient {
    return this.services.chain.web3;
  }

  readonly createLink = (certificateId: ZerlinTokenId, passphrase: string, customDeepLink?: string, suffix?: string) =>
    createLink(this.services, certificateId, passphrase, customDeepLink, suffix);

  readonly readLink = (link: string, checkChain = true) => readLink(this.services, link, checkChain);

  readonly findChainFromHostname = (hostname: string) => findChainFromHostname(this.services, hostname);

  readonly findHostNameInConfig = findHostNameInConfig;

  readonly isRightChain = (hostname: string) => isRightChain(this.services, hostname);

  readonly simplifiedParsedURL = simplifiedParsedURL;

  /** Twelve lower-case letters and digits. */
  readonly createPassphrase = (): string => Array.from({ length: 12 }, () => getRandomCharacter()).join('');

  /** A random id for a certificate, event or message. The caller checks that it is free. */
  readonly createUID = (): number => getRandomInt(1, 1_000_000_001);

  readonly signProofForRequestToken = (
    certificateId: ZerlinTokenId,
    addressNextOwner: string,
    privateKeyPreviousOwner: string,
  ) => signProofForRequestToken(this.services, certificateId, addressNextOwner, privateKeyPreviousOwner);

  readonly signProofForRpc = (certificateId: ZerlinTokenId, privateKey?: string) =>
    signProofForRpc(this.services, certificateId, privateKey);

  readonly recover = recoverSigner;

  readonly cert = cert;

  readonly cleanObject = cleanObject;

  /** For issuing. Accepts any `$schema`, so it proves nothing about a fetched document: see `AuthenticityService`. */
  readonly calculateImprint = async (document: IssuerDocument): Promise<string> => {
    if (!document.$schema) throw new Error('The document names no JSON schema');
    return cert(await this.fetchSchema(document.$schema), document);
  };

  /** The latest schema. Many documents in a row share an answer. */
  readonly fetchSchema = memoizeFetch(
    (address) => readSchema(address, this.services.http.fetch(address)),
    schemaLifetime,
  );

  /** Takes what the page has preloaded: Safari would load that again for another cache mode. */
  readonly openSchema = (address: string): Promise<SchemaNode> =>
    readSchema(address, this.services.http.fetchKept(address, isSchema));

  readonly getTimestampFromBlock = async (blockNumber: number): Promise<number> =>
    (await this.web3.getBlock(blockNumber)).timestamp;

  static readonly timestampIsMoreRecentThan = (timestamp: number, seconds: number): boolean =>
    timestamp > Date.now() / 1000 - seconds;

  readonly timestampIsMoreRecentThan = UtilsService.timestampIsMoreRecentThan;

  /** Nonce and gas price of the next transaction. Once another one has been sent, they are asked for anew. */
  private readonly nextTerms = askAhead((_sends: number) => readTerms(this.services));

  /** Asks ahead what the next transaction of this wallet needs. Resolves once that is answered, or has failed. */
  readonly askForTerms = (): Promise<unknown> => this.nextTerms.ask(countSends()).catch(() => undefined);

  readonly prepareTransaction = async (
    encodeABI: string,
    contractAddress: string,
    overrideNonce?: number,
    transaction?: TransactionOptions,
  ) => {
    const terms = await (overrideNonce ? readTerms(this.services, overrideNonce) : this.nextTerms.take(countSends()));
    return prepareTransaction(this.services, encodeABI, contractAddress, terms, transaction);
  };
}
