import type { Network } from '@zerlin/deployment';
import type { ChainEvent, ContractKey, NetworkChain } from '../chain/index.ts';
import type { Service, ServiceRequest } from '../server.ts';
import type { IssuerServer } from './issuer.ts';

const testNetworks: readonly Network[] = ['testnet', 'mumbai', 'zerlintestnet'];

/**
 * Adds the indexing API's routes that span networks: owned certificates, messages, events and identities.
 * `chainsInUse` spares a poll from starting chains on which nothing can have happened.
 */
export function addMultichainRoutes(
  service: Service,
  chainsInUse: () => Promise<NetworkChain[]>,
  issuer: IssuerServer,
): void {
  const logsOf = logCache();

  /** A handler that joins what `list` gives for each network of the requested chain type. */
  const onEachNetwork =
    (list: (chain: NetworkChain, request: ServiceRequest) => Promise<object[]>) => async (request: ServiceRequest) => {
      const chains = (await chainsInUse()).filter(
        ({ network }) => (testNetworks.includes(network) ? 'testnet' : 'mainnet') === request.params['chainType'],
      );
      const lists = chains.map(async (chain) =>
        (await list(chain, request)).map((entry) => ({ ...entry, network: chain.network })),
      );
      return (await Promise.all(lists)).flat();
    };

  async function ownedCertificates(chain: NetworkChain, { params }: ServiceRequest): Promise<object[]> {
    const [transfers, mints] = await Promise.all([
      logsOf(chain, 'smartAsset', 'Transfer'),
      logsOf(chain, 'smartAsset', 'Hydrated'),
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
    return (await logsOf(chain, 'message', 'MessageSent'))
      .filter(({ args }) => lowerCase(args['_receiver']) === lowerCase(params['address']))
      .map(({ args }) => ({ messageId: args['_messageId'], tokenId: args['_tokenId'] }));
  }

  async function events(chain: NetworkChain, { params, query }: ServiceRequest): Promise<object[]> {
    const contract = params['contract']!.replace(/Contract$/, '') as ContractKey;
    const createdAfter = Date.parse(query.get('createdAfter') ?? '1970');
    const logs = await logsOf(chain, contract, params['event']!);
    return listEvents(
      logs.filter(({ recordedAt }) => recordedAt > createdAfter),
      query,
    );
  }

  async function identityOn(chain: NetworkChain, address: string): Promise<unknown> {
    return issuer.documentAt((await chain.read('identity', 'addressURI', [address])) as string);
  }

  service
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

/** Reads a contract's logs again only once its chain has a new block: every open wallet polls for them. */
function logCache() {
  const cache = new Map<string, { head: string; logs: Promise<ChainEvent[]> }>();
  return async (chain: NetworkChain, contract: ContractKey, event: string): Promise<ChainEvent[]> => {
    const { hash: head } = (await chain.answer('eth_getBlockByNumber', ['latest', false])) as { hash: string };
    const key = [chain.network, contract, event].join('/');
    if (cache.get(key)?.head !== head) cache.set(key, { head, logs: chain.logs(contract, event) });
    return cache.get(key)!.logs;
  };
}

const lowerCase = (address: unknown): string => String(address).toLowerCase();
