import type { Network } from '@zerlin/deployment';
import type { ChainEvent, ContractKey, NetworkChain } from '../chain/index.ts';
import type { ServiceRequest } from '../server.ts';
import type { IndexingApi } from './indexing.ts';
import type { IssuerServer } from './issuer.ts';

const chainTypes: Record<Network, 'mainnet' | 'testnet'> = {
  mainnet: 'mainnet',
  marvolt: 'mainnet',
  norelle: 'mainnet',
  polygon: 'mainnet',
  quomet: 'mainnet',
  mumbai: 'testnet',
  testnet: 'testnet',
  zerlintestnet: 'testnet',
};

/**
 * Adds the indexing API's routes that span networks: owned certificates, messages, events and identities.
 * `chainsInUse` spares a poll from starting chains on which nothing can have happened.
 */
export function addMultichainRoutes(
  indexing: IndexingApi,
  chainsInUse: () => Promise<NetworkChain[]>,
  issuer: IssuerServer,
): void {
  /** A handler that joins what `list` gives for each network of the requested chain type. */
  const onEachNetwork =
    (list: (chain: NetworkChain, request: ServiceRequest) => Promise<object[]>) => async (request: ServiceRequest) => {
      const chains = (await chainsInUse()).filter(({ network }) => chainTypes[network] === request.params['chainType']);
      const lists = chains.map(async (chain) =>
        (await list(chain, request)).map((entry) => ({ ...entry, network: chain.network })),
      );
      return (await Promise.all(lists)).flat();
    };

  async function ownedCertificates(chain: NetworkChain, { params }: ServiceRequest): Promise<object[]> {
    const [transfers, mints] = await Promise.all([
      indexing.logs(chain, 'smartAsset', 'Transfer'),
      indexing.logs(chain, 'smartAsset', 'Hydrated'),
    ]);
    const receivers = transfers.map(({ args }) => [args['_tokenId'], lowerCase(args['_to'])] as const);
    const owners = new Map(receivers);
    const issuers = new Map(receivers.reverse()); // a certificate's first receiver
    return mints
      .map(({ args }) => ({
        tokenId: args['_tokenId'],
        issuer: issuers.get(args['_tokenId']),
        imprint: args['_imprint'],
      }))
      .filter(({ tokenId }) => owners.get(tokenId) === lowerCase(params['owner']));
  }

  async function messages(chain: NetworkChain, { params }: ServiceRequest): Promise<object[]> {
    return (await indexing.logs(chain, 'message', 'MessageSent'))
      .filter(({ args }) => lowerCase(args['_receiver']) === lowerCase(params['address']))
      .map(({ args }) => ({ messageId: args['_messageId'], tokenId: args['_tokenId'] }));
  }

  async function events(chain: NetworkChain, { params, query }: ServiceRequest): Promise<object[]> {
    const contract = params['contract']!.replace(/Contract$/, '') as ContractKey;
    const createdAfter = Date.parse(query.get('createdAfter') ?? '1970');
    const logs = await indexing.logs(chain, contract, params['event']!);
    return listEvents(
      logs.filter(({ recordedAt }) => recordedAt > createdAfter),
      query,
    );
  }

  async function identityOn(chain: NetworkChain, address: string): Promise<unknown> {
    const validated = await indexing.logs(chain, 'identity', 'URIValidate');
    const newest = validated.findLast(({ args }) => lowerCase(args['_identity']) === lowerCase(address));
    return newest && issuer.documentAt(String(newest.args['_uri']));
  }

  indexing
    .on('GET', '/multichain/:chainType/nft/:owner/list', onEachNetwork(ownedCertificates))
    .on('GET', '/multichain/:chainType/dmessage/:address/list', onEachNetwork(messages))
    .on('GET', '/multichain/:chainType/contract/:contract/:event', onEachNetwork(events))
    .on('GET', '/identity/:issuer', async ({ params }) => {
      const identities = (await chainsInUse()).map(
        async (chain) => [chain.network, await identityOn(chain, params['issuer']!)] as const,
      );
      return Object.fromEntries((await Promise.all(identities)).filter(([, identity]) => identity));
    })
    .on('GET', '/identity/:network/:issuer', async ({ params }) => {
      const chain = (await chainsInUse()).find(({ network }) => network === params['network']);
      const identity = chain && (await identityOn(chain, params['issuer']!));
      return identity ?? Response.json('There is no such identity', { status: 404 });
    });
}

/** The logs that fit the query's `returnValues.…` filters, as the API lists them. */
export function listEvents(logs: readonly ChainEvent[], query: URLSearchParams): object[] {
  const wanted = [...query].filter(([name]) => name.startsWith('returnValues.'));
  // Values are compared as strings, so addresses must be checksummed.
  return logs
    .filter(({ args }) => wanted.every(([name, value]) => String(args[name.slice('returnValues.'.length)]) === value))
    .map(({ event, args, blockNumber, transactionHash, logIndex, timestamp }) => ({
      event,
      id: `${transactionHash}-${logIndex}`,
      blockNumber: Number(blockNumber),
      transactionHash,
      timestamp,
      returnValues: args,
    }));
}

const lowerCase = (address: unknown): string => String(address).toLowerCase();
