import { CHAIN_GAS_STATION_V1, type GasPrices } from './chain-gas-stations.ts';
import { retryExecFactory } from './retry.ts';

const timeLimit = 10_000;

/** What gas costs on a chain now. */
export async function fetchGasStation(chainId: number | string): Promise<GasPrices> {
  const id = String(chainId);
  if (!Object.hasOwn(CHAIN_GAS_STATION_V1, id)) throw new Error(`this chain is not handle ${id}`);
  const { url, modifiers = [] } = CHAIN_GAS_STATION_V1[id]!;
  const reply = await retryExecFactory(() => fetchJson(url));
  return modifiers.reduce((prices, modify) => modify(prices as never), reply) as GasPrices;
}

async function fetchJson(url: string): Promise<unknown> {
  const reply = await fetch(url, { signal: AbortSignal.timeout(timeLimit) });
  if (!reply.ok) throw new Error(`${url} answered with status ${reply.status}`);
  return reply.json();
}
