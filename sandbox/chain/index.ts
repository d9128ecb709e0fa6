import type { Network } from '@zerlin/deployment';
import { Service, type Server } from '../server.ts';
import { accountOf } from './accounts.ts';
import { startAnvil, type Anvil } from './anvil.ts';
import { deploy } from './deploy.ts';
import { NetworkChain } from './network-chain.ts';
import { sender } from './transactions.ts';

export type { Account } from './accounts.ts';
export type { ContractKey } from './deploy.ts';
export type { ChainEvent, NetworkChain } from './network-chain.ts';

const networks: Readonly<Record<Network, { chainId: number; protocolVersion: 1 | 2 }>> = {
  testnet: { chainId: 77, protocolVersion: 1 },
  mainnet: { chainId: 99, protocolVersion: 1 },
  zerlintestnet: { chainId: 1337, protocolVersion: 2 },
  mumbai: { chainId: 80001, protocolVersion: 2 },
  polygon: { chainId: 137, protocolVersion: 2 },
  quomet: { chainId: 137, protocolVersion: 2 },
  marvolt: { chainId: 137, protocolVersion: 2 },
  norelle: { chainId: 137, protocolVersion: 2 },
};

export interface Chains {
  /** Starts the network's chain when first asked for. */
  of(network: Network): Promise<NetworkChain>;
  stop(): Promise<void>;
}

/** The chains; the server answers for the node of each network below `/sandbox/node-<network>`. */
export function startChains(server: Server): Chains {
  const names = Object.keys(networks) as Network[];
  const nodes = new Map<number, Promise<Anvil>>();
  const running = new Map<number, Promise<Map<Network, NetworkChain>>>();
  const fronts = new Map<Network, Service>();

  const of = async (network: Network): Promise<NetworkChain> => {
    const { chainId } = networks[network];
    if (!running.has(chainId)) running.set(chainId, start(chainId));
    return (await running.get(chainId)!).get(network)!;
  };

  // All networks of a chain at once: none may vanish when another goes back to a snapshot.
  const start = async (chainId: number): Promise<Map<Network, NetworkChain>> => {
    nodes.set(chainId, startAnvil(chainId));
    const anvil = await nodes.get(chainId)!;
    const send = sender(anvil, chainId);
    const ofNetwork = async (network: Network): Promise<[Network, NetworkChain]> => {
      const maker = accountOf(`maker of ${network}`);
      const contracts = await deploy(send, maker, networks[network].protocolVersion);
      const nodeUrl = `${server.url}/sandbox/node-${network}`;
      const front = fronts.get(network)!;
      return [
        network,
        new NetworkChain({ network, ...networks[network], nodeUrl, front, anvil, send, maker, contracts }),
      ];
    };
    return new Map(await Promise.all(names.filter((name) => networks[name].chainId === chainId).map(ofNetwork)));
  };

  for (const network of names) {
    const front = new Service().rpc('/', async ({ body: { method, params } }) =>
      (await of(network)).answer(method, (params ?? []) as unknown[]),
    );
    fronts.set(network, front);
    server.add(`/sandbox/node-${network}`, front);
  }
  return {
    of,
    async stop() {
      await Promise.allSettled([...nodes.values()].map(async (node) => (await node).stop()));
    },
  };
}
