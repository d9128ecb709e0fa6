import type { Network } from '@zerlin/deployment';
import { isAddressEqual, type Address } from 'viem';
import type { ContractKey, NetworkChain } from '../chain/index.ts';
import { Service } from '../server.ts';
import { signerOfToken } from './access-token.ts';
import { listEvents } from './multichain.ts';

/** The indexing API: owned certificates, owners and contract events, read from the chain. */
export const indexingApi = (
  chainOf: (network: Network) => Promise<NetworkChain>,
  running: readonly NetworkChain[],
): Service =>
  new Service()
    .on('GET', '/nft/me/list', async ({ query, headers }) => {
      const token = headers.authorization?.replace(/^Bearer /, '') ?? '';
      const owner = await signerOfToken(token).catch(() => undefined);
      if (!owner) return Response.json('Who are you?', { status: 401 });
      const chain = await chainOf(query.get('network') as Network);
      const owners = new Map<string, Address>();
      for (const { args } of await chain.logs('smartAsset', 'Transfer')) {
        owners.set(String(args['_tokenId']), args['_to'] as Address);
      }
      return [...owners].filter(([, last]) => isAddressEqual(last, owner)).map(([tokenId]) => ({ tokenId }));
    })
    .on('GET', '/nft/:network/ownerOf/:id', async ({ params }) => {
      const chain = await chainOf(params['network'] as Network);
      const noOwner = (): Response => Response.json('This certificate has no owner', { status: 404 });
      return chain.read('smartAsset', 'ownerOf', [BigInt(params['id']!)]).catch(noOwner);
    })
    .on('GET', '/:chainId/contract/:address/:event', async ({ params, query }) => {
      for (const chain of running) {
        const contract = Object.entries(chain.addresses).find(
          ([, address]) =>
            String(chain.chainId) === params['chainId'] && isAddressEqual(address, params['address'] as Address),
        );
        if (contract) return eventsOf(chain, contract[0] as ContractKey, params['event']!, query);
      }
      return Response.json('There is no such contract', { status: 404 });
    });

async function eventsOf(
  chain: NetworkChain,
  contract: ContractKey,
  event: string,
  query: URLSearchParams,
): Promise<unknown[]> {
  const block = (name: string): bigint | undefined => {
    const wanted = query.get(name);
    return wanted && wanted !== 'latest' ? BigInt(wanted) : undefined;
  };
  const logs = await chain.logs(contract, event, { fromBlock: block('fromBlock'), toBlock: block('toBlock') });
  return listEvents(logs, query);
}
