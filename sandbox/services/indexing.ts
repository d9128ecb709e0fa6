import type { Network } from '@zerlin/deployment';
import { isAddressEqual, type Address } from 'viem';
import type { ChainEvent, ContractKey, NetworkChain } from '../chain/index.ts';
import { Service } from '../server.ts';
import { signerOfToken } from './access-token.ts';
import { listEvents } from './multichain.ts';

/** How far the index is behind a chain: the last block before it stopped, and when it learned the rest. */
interface Lag {
  last: bigint;
  learnedAt: number;
}

/** The indexing API: owned certificates, owners and contract events, by the logs of the chains. */
export class IndexingApi extends Service {
  readonly #lags = new Map<NetworkChain, Lag>();
  readonly #cache = new Map<string, { head: string; logs: Promise<ChainEvent[]> }>();

  constructor(chainOf: (network: Network) => Promise<NetworkChain>, running: readonly NetworkChain[]) {
    super();
    this.on('GET', '/nft/me/list', async ({ query, headers }) => {
      const token = headers.authorization?.replace(/^Bearer /, '') ?? '';
      const owner = await signerOfToken(token).catch(() => undefined);
      if (!owner) return Response.json('Who are you?', { status: 401 });
      const owners = await this.#owners(await chainOf(query.get('network') as Network));
      return [...owners].filter(([, last]) => isAddressEqual(last, owner)).map(([tokenId]) => ({ tokenId }));
    });
    this.on('GET', '/nft/:network/ownerOf/:id', async ({ params }) => {
      const owners = await this.#owners(await chainOf(params['network'] as Network));
      return owners.get(params['id']!) ?? Response.json('This certificate has no owner', { status: 404 });
    });
    this.on('GET', '/:chainId/contract/:address/:event', async ({ params, query }) => {
      for (const chain of running) {
        const contract = Object.entries(chain.addresses).find(
          ([, address]) =>
            String(chain.chainId) === params['chainId'] && isAddressEqual(address, params['address'] as Address),
        );
        if (contract) return this.#eventsOf(chain, contract[0] as ContractKey, params['event']!, query);
      }
      return Response.json('There is no such contract', { status: 404 });
    });
  }

  /** Learns nothing more of the chain until `catchUp`. By default it knows all that has happened until now. */
  async stopAt(chain: NetworkChain, block?: bigint): Promise<void> {
    const last = block ?? BigInt((await chain.answer('eth_blockNumber', [])) as string);
    this.#lags.set(chain, { last, learnedAt: Infinity });
  }

  /** What it learns so late counts as recorded now. */
  catchUp(): void {
    for (const lag of this.#lags.values()) lag.learnedAt = Math.min(lag.learnedAt, Date.now());
  }

  override calm(): void {
    super.calm();
    this.#lags.clear();
  }

  /** The contract's events of this name that the index knows, oldest first. */
  async logs(chain: NetworkChain, contract: ContractKey, event: string): Promise<ChainEvent[]> {
    const logs = await this.#allLogs(chain, contract, event);
    const lag = this.#lags.get(chain);
    if (!lag) return logs;
    const late = ({ recordedAt }: ChainEvent) => ({ recordedAt: Math.max(recordedAt, lag.learnedAt) });
    return logs
      .map((log) => (log.blockNumber > lag.last ? { ...log, ...late(log) } : log))
      .filter(({ recordedAt }) => recordedAt < Infinity);
  }

  /** Reads a contract's logs again only once its chain has a new block: every open wallet polls for them. */
  async #allLogs(chain: NetworkChain, contract: ContractKey, event: string): Promise<ChainEvent[]> {
    const { hash: head } = (await chain.answer('eth_getBlockByNumber', ['latest', false])) as { hash: string };
    const key = [chain.network, contract, event].join('/');
    if (this.#cache.get(key)?.head !== head) this.#cache.set(key, { head, logs: chain.logs(contract, event) });
    return this.#cache.get(key)!.logs;
  }

  /** By certificate id. */
  async #owners(chain: NetworkChain): Promise<Map<string, Address>> {
    const transfers = await this.logs(chain, 'smartAsset', 'Transfer');
    return new Map(transfers.map(({ args }) => [String(args['_tokenId']), args['_to'] as Address]));
  }

  async #eventsOf(
    chain: NetworkChain,
    contract: ContractKey,
    event: string,
    query: URLSearchParams,
  ): Promise<unknown[]> {
    const from = BigInt(query.get('fromBlock') ?? 0);
    const to = query.get('toBlock') ?? 'latest';
    const logs = await this.logs(chain, contract, event);
    const wanted = logs.filter(
      ({ blockNumber }) => blockNumber >= from && (to === 'latest' || blockNumber <= BigInt(to)),
    );
    return listEvents(wanted, query);
  }
}
