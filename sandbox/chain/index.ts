import type { Network } from '@zerlin/deployment';
import { Service, type Server } from '../server.ts';
import { State } from '../state.ts';
import { accountOf } from './accounts.ts';
import { savingEachBlock, startAnvil } from './anvil.ts';
import { contractsOf, deploy } from './deploy.ts';
import { NetworkChain } from './network-chain.ts';
import { recordingTimes } from './recording-times.ts';
import { sender } from './transactions.ts';

export type { Account } from './accounts.ts';
export type { ContractKey } from './deploy.ts';
export type { ChainEvent, ContractCall, NetworkChain } from './network-chain.ts';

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
  /** Returns a network, starting its chain on first use. */
  of(network: Network): Promise<NetworkChain>;
  stop(): Promise<void>;
}

/** Mounts each network's JSON-RPC endpoint at `/sandbox/node-<network>`. */
export function startChains(server: Server, state = new State()): Chains {
  const started = new Map<number, Promise<Chain>>();
  const fronts = new Map<Network, Front>();
  let stopped = false;

  const of = async (network: Network): Promise<NetworkChain> => {
    if (!(network in networks)) throw new Error(`There is no network ${network}`); // it may come from a URL
    if (stopped) throw new Error('The chains are stopped'); // a late request would leak an anvil process
    const { chainId } = networks[network];
    const chain = started.get(chainId) ?? startChain(chainId, fronts, state);
    started.set(chainId, chain);
    return (await chain).networks.get(network)!;
  };
  for (const network of Object.keys(networks) as Network[]) {
    const front = new Service().rpc('/', async ({ body: { method, params } }) =>
      (await of(network)).answer(method, (params ?? []) as unknown[]),
    );
    const path = `/sandbox/node-${network}`;
    server.add(path, front);
    fronts.set(network, { front, nodeUrl: server.url + path });
  }
  return {
    of,
    async stop() {
      stopped = true;
      await Promise.allSettled([...started.values()].map(async (chain) => (await chain).stop()));
    },
  };
}

type Front = Pick<NetworkChain, 'front' | 'nodeUrl'>;

interface Chain {
  networks: Map<Network, NetworkChain>;
  stop(): Promise<void>;
}

/** Sets up all networks of the chain at once, so that none disappears when another reverts to a snapshot. */
async function startChain(chainId: number, fronts: Map<Network, Front>, state: State): Promise<Chain> {
  const dumps = state.map<string>(`chain ${chainId}`);
  const dump = dumps.get('dump');
  const node = await startAnvil(chainId);
  const anvil = recordingTimes(state.file ? savingEachBlock(node, (dump) => dumps.set('dump', dump)) : node);
  const send = sender(anvil, chainId);
  const sendUnsaved = sender(node, chainId); // a half-deployed chain must not be saved
  const startNetwork = async ([network, front]: [Network, Front]): Promise<[Network, NetworkChain]> => {
    const maker = accountOf(`maker of ${network}`);
    const contracts = await contractsOf(maker, networks[network].protocolVersion);
    if (!dump) await deploy(sendUnsaved, maker, contracts);
    return [network, new NetworkChain({ network, ...networks[network], ...front, anvil, send, maker, contracts })];
  };
  try {
    if (dump) await node.request('anvil_loadState', [dump]);
    const ofThisChain = [...fronts].filter(([network]) => networks[network].chainId === chainId);
    return { networks: new Map(await Promise.all(ofThisChain.map(startNetwork))), stop: () => node.stop() };
  } catch (error) {
    await node.stop();
    throw error;
  }
}
