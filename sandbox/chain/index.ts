/*
 * Runs the sandbox's chains on local anvil nodes and gives each chain name a JSON-RPC endpoint on
 * the server. A call to `of`, or the first request to an endpoint, starts the node. Names with the
 * same chain id share that node, and all of them are set up together before anyone gets a chain.
 * With a state file, blocks are saved as they appear, and a later start loads them instead of
 * deploying the contracts again.
 */
import type { Network } from '@zerlin/deployment';
import { parseGwei } from 'viem';
import { Service, type Server } from '../server.ts';
import { State } from '../state.ts';
import { accountOf } from './accounts.ts';
import { savingEachBlock, startAnvil } from './anvil.ts';
import { contractsOf, deploy } from './deploy.ts';
import { NetworkChain } from './network-chain.ts';
import { PlainChain } from './plain-chain.ts';
import { recordingTimes } from './recording-times.ts';
import { sender } from './transactions.ts';

export type { Account } from './accounts.ts';
export type { ContractKey } from './deploy.ts';
export type { ChainEvent, ContractCall, NetworkChain } from './network-chain.ts';
export type { PlainChain } from './plain-chain.ts';

/** The chains with a node: those of the networks, and one without the protocol's contracts. */
export type ChainName = Network | 'ethereum';
/**
 * Lets `of('ethereum')` return a plain chain, without the members that need the protocol's
 * contracts.
 */
export type ChainOf<Name extends ChainName> = Name extends Network ? NetworkChain : PlainChain;

interface ChainSettings {
  chainId: number;
  protocolVersion?: 1 | 2;
  /** In wei. The node refuses whoever offers less. */
  gasPrice?: bigint;
}

/**
 * Shared by several networks below. Those that keep chain id 137 run on one node, whereas mumbai
 * replaces the id and gets its own.
 */
const polygon: ChainSettings = { chainId: 137, protocolVersion: 2, gasPrice: parseGwei('30') };

const chains: Readonly<Record<ChainName, ChainSettings>> = {
  ethereum: { chainId: 1 },
  testnet: { chainId: 77, protocolVersion: 1 },
  mainnet: { chainId: 99, protocolVersion: 1 },
  zerlintestnet: { chainId: 1337, protocolVersion: 2 },
  mumbai: { ...polygon, chainId: 80001 },
  polygon,
  quomet: polygon,
  marvolt: polygon,
  norelle: polygon,
};

export interface Chains {
  /** Starts the chain on first use. */
  of<Name extends ChainName>(name: Name): Promise<ChainOf<Name>>;
  /** Those that have been started, by a caller or by a request to their node. */
  readonly running: readonly PlainChain[];
  stop(): Promise<void>;
}

/** Mounts each chain's JSON-RPC endpoint at `/sandbox/node-<name>`. */
export function startChains(server: Server, state = new State()): Chains {
  // Keyed by chain id, not by name, so that polygon and quomet, for example, find the same node.
  const started = new Map<number, Promise<Chain>>();
  // Complete before any chain starts, because the loop below runs without a pause. `startChain`
  // relies on that to find all names of a chain id.
  const fronts = new Map<ChainName, Front>();
  const running: PlainChain[] = [];
  let stopped = false;

  const start = async (chainId: number): Promise<Chain> => {
    const chain = await startChain(chainId, fronts, state);
    running.push(...chain.byName.values());
    return chain;
  };
  const of = async <Name extends ChainName>(name: Name): Promise<ChainOf<Name>> => {
    if (!(name in chains)) throw new Error(`There is no network ${name}`); // it may come from a URL
    if (stopped) throw new Error('The chains are stopped'); // a late request would leak an anvil process
    const { chainId } = chains[name];
    // No `await` may come between this lookup and the `set`: two callers at once would each start
    // a node.
    const chain = started.get(chainId) ?? start(chainId);
    started.set(chainId, chain);
    return (await chain).byName.get(name) as ChainOf<Name>;
  };
  for (const name of Object.keys(chains) as ChainName[]) {
    const front = new Service().rpc('/', async ({ body: { method, params } }) =>
      (await of(name)).answer(method, (params ?? []) as unknown[]),
    );
    const path = `/sandbox/node-${name}`;
    server.add(path, front);
    fronts.set(name, { front, nodeUrl: server.url + path });
  }
  return {
    of,
    running,
    async stop() {
      // Set before the waiting begins, so that no new node starts in the meantime.
      stopped = true;
      // Waits for chains that are still starting, then stops them. `allSettled` lets the others
      // stop even if one failed to start.
      await Promise.allSettled([...started.values()].map(async (chain) => (await chain).stop()));
    },
  };
}

type Front = Pick<PlainChain, 'front' | 'nodeUrl'>;

interface Chain {
  byName: Map<ChainName, PlainChain>;
  stop(): Promise<void>;
}

/** Sets up all networks of the chain at once, so that none disappears when another reverts to a snapshot. */
async function startChain(chainId: number, fronts: Map<ChainName, Front>, state: State): Promise<Chain> {
  const dumps = state.map<string>(`chain ${chainId}`);
  // Read once, before the node starts: it decides both whether to load a state and whether to
  // deploy.
  const dump = dumps.get('dump');
  const node = await startAnvil(chainId);
  const anvil = recordingTimes(state.file ? savingEachBlock(node, (dump) => dumps.set('dump', dump)) : node);
  const sendTransaction = sender(anvil, chainId);
  const sendUnsaved = sender(node, chainId); // a half-deployed chain must not be saved
  const startOne = async ([name, front]: [ChainName, Front]): Promise<[ChainName, PlainChain]> => {
    const { protocolVersion, gasPrice } = chains[name];
    const parts = { chainId, gasPrice, ...front, anvil, sendTransaction };
    if (!protocolVersion) return [name, new PlainChain({ ...parts, contracts: {} })];
    const network = name as Network;
    const maker = accountOf(`maker of ${network}`);
    const contracts = await contractsOf(maker, protocolVersion);
    // A loaded state already has the contracts. Their addresses still hold, as they follow from
    // the maker and his nonces.
    if (!dump) await deploy(sendUnsaved, maker, contracts);
    return [network, new NetworkChain({ ...parts, network, protocolVersion, maker, contracts })];
  };
  try {
    // Must come before the networks are set up, which skip deployment on the strength of this
    // state.
    if (dump) await node.request('anvil_loadState', [dump]);
    const ofThisChain = [...fronts].filter(([name]) => chains[name].chainId === chainId);
    // The networks can deploy at the same time on one node because each has its own maker, and so
    // its own nonces.
    return { byName: new Map(await Promise.all(ofThisChain.map(startOne))), stop: () => node.stop() };
  } catch (error) {
    // The caller gets no `stop` when the setup fails, so the node would go on running.
    await node.stop();
    throw error;
  }
}
