import { randomInt } from 'node:crypto';
import { deployment } from '@zerlin/deployment';
import { parseEther, type Address, type Hex } from 'viem';
import { privateKeyToAddress } from 'viem/accounts';
import { accountOf } from '../chain/accounts.ts';
import type { Account, ContractCall, ContractKey, NetworkChain } from '../chain/index.ts';
import type { IssuerServer } from '../services/issuer.ts';
import { schema, type SchemaName } from '../services/schemas.ts';
import { identityDocument, type BrandKind, type MediaAddress } from './identities.ts';
import { imprint } from './imprint.ts';
import { passphraseKey } from './passphrase.ts';
import { products, serviceEvent, welcomeMessage, type Content } from './products.ts';

export interface Certificate {
  id: number;
  passphrase: string;
  /** The link in the product's QR code. */
  link: string;
}

export interface Mint {
  id?: number;
  passphrase?: string;
  content?: Content;
  /** Certificates whose content this one inherits. */
  parents?: Certificate[];
  /** The first owner. Without one, anyone with the passphrase may claim it. */
  owner?: Address;
  /** Content that the issuer serves instead of `content`, so that the imprint does not match. */
  served?: Content;
  /** Serves the content publicly, at the certificate's token URI. */
  published?: boolean;
}

const { brandRewardAddress, walletRewardAddress } = deployment;
const fiveYears = 5 * 365 * 24 * 60 * 60;
const creditTypes = { certificate: 0, message: 1, event: 2, update: 3 };

const imprintOf = (content: Content): Hex =>
  imprint(schema(content.$schema.replace(/.*(?=version)/, '') as SchemaName), content);

const newId = (): number => randomInt(1, 1_000_000_000);
const newPassphrase = (): string =>
  Array.from({ length: 12 }, () => 'abcdefghijklmnopqrstuvwxyz0123456789'[randomInt(36)]).join('');

export type Brand = Awaited<ReturnType<typeof openBrand>>;

interface BrandDependencies {
  chain: NetworkChain;
  server: IssuerServer;
  serverUrl: string;
  media: MediaAddress;
  /** The link with which the approved brand gives each wallet a certificate of its own. */
  sharedLink: string;
  /** The brands that are on their chain already, by the path of their identity. */
  registered: Map<string, true>;
}

/**
 * An issuer on one network, with a registered identity and credits.
 * It sends real transactions, and stores the contents on the issuer's server.
 */
export async function openBrand(
  kind: BrandKind,
  { chain, server, serverUrl, media, sharedLink, registered }: BrandDependencies,
) {
  const { network } = chain;
  const account = accountOf(kind === 'approved' ? 'brand' : `${kind} brand`);
  const { address } = account;
  const sendAs =
    (sender: Account) =>
    (contract: ContractKey, name: string, ...args: unknown[]) =>
      chain.send(sender.privateKey, contract, name, args);
  const send = sendAs(account);
  const sendAsMaker = sendAs(chain.accounts.maker);

  const issuerUrl = kind === 'vanished' ? 'http://localhost:1' : serverUrl; // nothing listens there
  const identity = identityDocument(kind, network, `${issuerUrl}/${network}`, address, media);
  const identityPath = `/published/${network}/${kind}.json`;
  /** Publishes an identity, and registers it on the chain. */
  async function register(path: string, document: typeof identity): Promise<void> {
    server.publish(path, kind === 'tampered' ? { ...document, name: 'Verlaine Paris' } : document);
    await send('identity', 'updateInformations', serverUrl + path, imprintOf(document));
    await sendAsMaker('identity', 'validateInformation', address);
  }
  if (!registered.has(identityPath)) {
    await register(identityPath, identity);
    if (kind !== 'unapproved') await sendAsMaker('identity', 'addAddressToApprovedList', address);
    await sendAsMaker('zelk', 'mint', address, parseEther('40000'));
    await send('zelk', 'approve', chain.addresses.store, parseEther('40000'));
    for (const type of Object.values(creditTypes)) await send('store', 'buyCredit', type, 10_000, address);
    registered.set(identityPath, true);
  }

  /** Stores a certificate's content, and returns the transactions that put it on the chain. */
  function prepareMint({ id = newId(), passphrase = newPassphrase(), parents, owner, ...options }: Mint) {
    const links = parents?.map(({ link }, order) => ({ type: String(order), zerlinLink: link }));
    const content: Content = {
      ...(options.content ?? products(media).watch),
      ...(links && { parentCertificates: links }),
    };
    const recoveryDate = Math.floor(Date.now() / 1000) + fiveYears;
    const keyAddress = privateKeyToAddress(passphraseKey(passphrase));
    const served = options.served ?? content;
    server.keep(network, 'certificate', { certificateId: id }, served);
    const path = `/published/${network}/${id}.json`;
    if (options.published) server.publish(path, served);
    const contentImprint = imprintOf(content);
    const calls: ContractCall[] = [
      [
        'store',
        'hydrateToken',
        id,
        contentImprint,
        issuerUrl + path,
        keyAddress,
        recoveryDate,
        true,
        brandRewardAddress,
      ],
    ];
    if (owner) calls.push(['smartAsset', 'transferFrom', address, owner, id]);
    const link = `https://${deployment.certificateLinkHosts[network][0]}/${id},${passphrase}`;
    return { certificate: { id, passphrase, link } satisfies Certificate, calls };
  }

  /** Stores a message's content, and returns the transaction that sends it. */
  function prepareMessage({ id }: Certificate, content = welcomeMessage(media)) {
    const messageId = newId();
    server.keep(network, 'message', { messageId }, content);
    const call: ContractCall = ['store', 'createMessage', messageId, id, imprintOf(content), brandRewardAddress];
    return { messageId, call };
  }

  return {
    account,
    identity,
    /** The custom attribute of a content that is claimed from the brand's server, not by a transaction. */
    deferredClaim: { type: 'deferred_claim', value: `${issuerUrl}/${network}` },
    /** The link entry of a content whose claimers are each given another certificate. */
    sharedClaim: { type: 'authRedirectTo', title: 'Get your own', url: sharedLink },
    /** Contents to mint certificates with. */
    products: products(media),

    async mint(options: Mint = {}): Promise<Certificate> {
      const { certificate, calls } = prepareMint(options);
      for (const call of calls) await send(...call);
      await chain.fund(options.owner); // real owners get this coin when they claim
      return certificate;
    },

    /** Like `mint` for each entry, but fast enough for a thousand. */
    async mintAll(all: readonly Mint[]): Promise<Certificate[]> {
      const prepared = all.map(prepareMint);
      await chain.sendAll(
        account.privateKey,
        prepared.flatMap(({ calls }) => calls),
      );
      for (const owner of new Set(all.map((each) => each.owner))) await chain.fund(owner);
      return prepared.map(({ certificate }) => certificate);
    },

    /** Replaces the brand's identity by one with another name of the company, at another address or at the same. */
    renewIdentity: (changes?: Partial<typeof identity>, isAtSameAddress = false): Promise<void> =>
      register(isAtSameAddress ? identityPath : `/published/${network}/${kind}-${newId()}.json`, {
        ...identity,
        companyName: `${newId()} SA`,
        ...changes,
      }),

    /** Works only while the brand still owns the certificate. */
    async declareMissing({ id }: Certificate): Promise<void> {
      await send('lost', 'setMissingStatus', id);
    },

    /** The maker does this, whoever owns the certificate. */
    async declareStolen({ id }: Certificate): Promise<void> {
      await sendAsMaker('lost', 'setStolenStatus', id);
    },

    /** Stores new content for a certificate and puts its imprint on the chain. */
    async update({ id }: Certificate, content: Content): Promise<void> {
      server.keep(network, 'update', { certificateId: id }, content);
      await send('store', 'updateSmartAsset', id, imprintOf(content), brandRewardAddress);
    },

    /** Creates a pending event. `accepted` works only while the brand still owns the certificate. */
    async event({ id }: Certificate, { content = serviceEvent(media), accepted = false } = {}): Promise<number> {
      const eventId = newId();
      server.keep(network, 'event', { certificateId: id, eventId }, content);
      await send('store', 'createEvent', eventId, id, imprintOf(content), '', brandRewardAddress);
      if (accepted) await send('store', 'acceptEvent', eventId, walletRewardAddress);
      return eventId;
    },

    /** Sends a message to the certificate's current owner. */
    async send(certificate: Certificate, content?: Content): Promise<number> {
      const { messageId, call } = prepareMessage(certificate, content);
      await send(...call);
      return messageId;
    },

    /** Sends a message about each certificate. Like `mintAll`, it is fast enough for a thousand. */
    async sendAll(certificates: readonly Certificate[], content?: Content): Promise<void> {
      const calls = certificates.map((certificate) => prepareMessage(certificate, content).call);
      await chain.sendAll(account.privateKey, calls);
    },
  };
}
