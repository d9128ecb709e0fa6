import { ChainClient } from '@zerlin/zerlinjs/kit';
import { environment } from '../../../../environments/environment';
import { chainsInfos } from './chains-infos';

const { nodes, explorers } = environment.connectedApps;

/** By chain id: the nodes through which dApps' transactions are sent. The wallet serves no other chain. */
export const KNOWN_PROVIDERS: Readonly<Record<string, string>> = nodes;
export const KNOWN_EXPLORERS: Readonly<Record<string, string>> = explorers;

const infoOf = (chainId: number) => chainsInfos.find((chain) => chain.chainId === chainId);

export const getChainName = (chainId: number): string => infoOf(chainId)?.name ?? `unknown chain (${chainId})`;

export const getCurrencySymbol = (chainId: number): string => infoOf(chainId)?.nativeCurrency.symbol ?? 'ETH';

/** The chain's node, else `fallbackRpc` if that is a node of the chain, else null. */
export async function getProviderOfChain(chainId: number, fallbackRpc?: { rpcUrl: string }): Promise<string | null> {
  if (Object.hasOwn(KNOWN_PROVIDERS, chainId)) return KNOWN_PROVIDERS[chainId]!;
  return fallbackRpc && (await isAProviderOf(chainId, fallbackRpc)) ? fallbackRpc.rpcUrl : null;
}

/** `timeLimit` is in ms, for each question. */
export async function openNode(chainId: number, timeLimit: number): Promise<ChainClient> {
  const url = await getProviderOfChain(chainId);
  if (!url) throw new Error(`The wallet has no node of chain ${chainId}`);
  return new ChainClient(url, { timeLimit });
}

export async function isAProviderOf(chainId: number, fallbackRpc?: { rpcUrl: string }): Promise<boolean> {
  if (!fallbackRpc?.rpcUrl) return false;
  const reply = await fetch(fallbackRpc.rpcUrl, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Accept: 'application/json' },
    body: JSON.stringify({ jsonrpc: '2.0', method: 'eth_chainId', params: [], id: 1 }),
    signal: AbortSignal.timeout(10_000),
  });
  const { result } = (await reply.json()) as { result?: string };
  return parseInt(result ?? '', 16) === chainId;
}

/** The base of the explorer's pages; an account's is at `/address/<address>`. */
export const getExplorerOfChain = async (chainId: number): Promise<string | null> =>
  Object.hasOwn(KNOWN_EXPLORERS, chainId) ? KNOWN_EXPLORERS[chainId]! : null;
