import type { Network } from '@zerlin/deployment';
import type { IconClass } from '@zerlinprivate/zerlin-icons';

export const ChainType = { mainnet: 'mainnet', testnet: 'testnet' } as const;
export type ChainType = (typeof ChainType)[keyof typeof ChainType];

/** What the app must know of a network. */
interface Chain {
  type: ChainType;
  /** The number of the blockchain, which several networks can share. */
  id: number;
  /** Whether a claim can name who gets the certificate. If not, the sender of the claim gets it. */
  relaysClaims: boolean;
  /** The icon on the cards of its products. */
  badge: IconClass | null;
  /** The picture in the tab bar, while the wallet works on it. */
  logo: { url: string; name: string } | null;
  /** Whether users can look up their transfers on polygonscan.com. */
  isOnPolygonscan: boolean;
}

const badge = 'icon-polygon';
const logo = { url: 'assets/imgs/polygon-matic-logo.png', name: 'Polygon' };

/** The wallet works on the first network of each chain type. */
export const chains: Readonly<Record<Network, Chain>> = {
  testnet: { type: 'testnet', id: 77, relaysClaims: false, badge: null, logo: null, isOnPolygonscan: false },
  mumbai: { type: 'testnet', id: 80001, relaysClaims: true, badge, logo: null, isOnPolygonscan: false },
  zerlintestnet: { type: 'testnet', id: 0, relaysClaims: true, badge: null, logo: null, isOnPolygonscan: false },
  mainnet: { type: 'mainnet', id: 99, relaysClaims: false, badge: null, logo: null, isOnPolygonscan: false },
  polygon: { type: 'mainnet', id: 137, relaysClaims: true, badge, logo, isOnPolygonscan: true },
  marvolt: { type: 'mainnet', id: 137, relaysClaims: true, badge, logo: null, isOnPolygonscan: true },
  norelle: { type: 'mainnet', id: 137, relaysClaims: true, badge, logo: null, isOnPolygonscan: true },
  quomet: { type: 'mainnet', id: 137, relaysClaims: true, badge: null, logo: null, isOnPolygonscan: true },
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
