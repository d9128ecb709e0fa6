import type { Network } from '@zerlin/deployment';

export const ChainType = { mainnet: 'mainnet', testnet: 'testnet' } as const;
export type ChainType = (typeof ChainType)[keyof typeof ChainType];

/** What the app must know of a network. The only badge, logo and block explorer that it has are those of Polygon. */
interface Chain {
  type: ChainType;
  /** The number of the blockchain, which several networks can share. */
  id: number;
  /** Whether a claim can name who gets the certificate. If not, the sender of the claim gets it. */
  relaysClaims: boolean;
  /** On the cards of its products. */
  hasBadge: boolean;
  /** In the tab bar, while the wallet works on it. */
  hasLogo: boolean;
  /** For the user to look up a transfer. */
  hasExplorer: boolean;
}

/** The wallet works on the first network of each chain type. */
export const chains: Readonly<Record<Network, Chain>> = {
  testnet: { type: 'testnet', id: 77, relaysClaims: false, hasBadge: false, hasLogo: false, hasExplorer: false },
  mumbai: { type: 'testnet', id: 80001, relaysClaims: true, hasBadge: true, hasLogo: false, hasExplorer: false },
  zerlintestnet: { type: 'testnet', id: 0, relaysClaims: true, hasBadge: false, hasLogo: false, hasExplorer: false },
  mainnet: { type: 'mainnet', id: 99, relaysClaims: false, hasBadge: false, hasLogo: false, hasExplorer: false },
  polygon: { type: 'mainnet', id: 137, relaysClaims: true, hasBadge: true, hasLogo: true, hasExplorer: true },
  marvolt: { type: 'mainnet', id: 137, relaysClaims: true, hasBadge: true, hasLogo: false, hasExplorer: true },
  norelle: { type: 'mainnet', id: 137, relaysClaims: true, hasBadge: true, hasLogo: false, hasExplorer: true },
  quomet: { type: 'mainnet', id: 137, relaysClaims: true, hasBadge: false, hasLogo: false, hasExplorer: true },
};

/** The networks of each chain type, in the order of `chains`. */
export const CHAIN_TYPE_DETAILED: Readonly<Record<ChainType, readonly { name: Network; id: number }[]>> = {
  testnet: networksOf('testnet'),
  mainnet: networksOf('mainnet'),
};

/** The chain type of a network, whose name may be in any letter case; null for an unknown network. */
export function getChainTypeFromNetwork(network: unknown): ChainType | null {
  if (typeof network !== 'string') return null;
  const name = network.toLowerCase();
  return Object.hasOwn(chains, name) ? chains[name as Network].type : null;
}

export function getNetworkOfType(type: ChainType): Network;
export function getNetworkOfType(type: string): Network | null;
export function getNetworkOfType(type: string): Network | null {
  return Object.hasOwn(CHAIN_TYPE_DETAILED, type) ? CHAIN_TYPE_DETAILED[type as ChainType][0]!.name : null;
}

export const isTestNetwork = (network: Network): boolean => getChainTypeFromNetwork(network) === ChainType.testnet;

function networksOf(type: ChainType): { name: Network; id: number }[] {
  const names = Object.keys(chains) as Network[];
  return names.filter((name) => chains[name].type === type).map((name) => ({ name, id: chains[name].id }));
}
