import type { Network } from '@zerlin/deployment';

export const ChainType = { mainnet: 'mainnet', testnet: 'testnet' } as const;
export type ChainType = (typeof ChainType)[keyof typeof ChainType];

/** The networks of each chain type. The first one is the network that the wallet works on. */
export const CHAIN_TYPE_DETAILED: Readonly<Record<ChainType, readonly { name: Network; id: number }[]>> = {
  testnet: [
    { name: 'testnet', id: 77 },
    { name: 'mumbai', id: 80001 },
    { name: 'zerlintestnet', id: 0 },
  ],
  mainnet: [
    { name: 'mainnet', id: 99 },
    { name: 'polygon', id: 137 },
    { name: 'marvolt', id: 137 },
    { name: 'norelle', id: 137 },
    { name: 'quomet', id: 137 },
  ],
};

/** The chain type of a network, whose name may be in any letter case; null for an unknown network. */
export function getChainTypeFromNetwork(network: unknown): ChainType | null {
  if (typeof network !== 'string') return null;
  const name = network.toLowerCase();
  const chainTypes = Object.keys(CHAIN_TYPE_DETAILED) as ChainType[];
  return chainTypes.find((type) => CHAIN_TYPE_DETAILED[type].some((entry) => entry.name === name)) ?? null;
}

export function getNetworkOfType(type: ChainType): Network;
export function getNetworkOfType(type: string): Network | null;
export function getNetworkOfType(type: string): Network | null {
  return Object.hasOwn(CHAIN_TYPE_DETAILED, type) ? CHAIN_TYPE_DETAILED[type as ChainType][0]!.name : null;
}

export const isTestNetwork = (network: Network): boolean => getChainTypeFromNetwork(network) === ChainType.testnet;
