import { Injectable } from '@angular/core';
import { fetchGasStation, type GasPrices } from '@zerlin/gas-station';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { formatGwei } from 'viem';
import { openNode } from './chain-utils';

/** A user waits for the price, and the station's own retries may take 40 s. */
const timeLimit = 4_000;

/** Milliseconds that the station has after the node has answered. Its retries would take longer. */
const headStart = 1_000;

/** What gas costs, for the transactions of dApps. */
@Injectable({ providedIn: 'root' })
export class GasStationService {
  /** Chain 1's prices are the last resort, as another chain may take none that is so low. */
  async fetchGasStation(chainId: number | string): Promise<GasPrices> {
    return pricesOf(chainId).catch(() => pricesOf(1));
  }
}

/** What the chain's station says, else its node. */
async function pricesOf(chainId: number | string): Promise<GasPrices> {
  const ofNode = pricesOfNode(Number(chainId)).then(
    (prices) => new Promise<GasPrices>((resolve) => setTimeout(resolve, headStart, prices)),
  );
  try {
    return await Promise.any([pricesOfStation(chainId), ofNode]);
  } catch (error) {
    throw new Error(`Nobody names a price of gas on chain ${chainId}`, { cause: error });
  }
}

async function pricesOfStation(chainId: number | string): Promise<GasPrices> {
  const prices = await withTimeout(timeLimit, fetchGasStation(chainId));
  if (!Number.isFinite(prices.fastest) || prices.fastest < 0) throw new Error('The gas station gives no price');
  return prices;
}

/** The node's price plus 20%, so that the transaction isn't stuck when prices rise. */
async function pricesOfNode(chainId: number): Promise<GasPrices> {
  const price = BigInt(await (await openNode(chainId, timeLimit)).getGasPrice());
  const gwei = Number(formatGwei((price * 12n) / 10n));
  return { safeLow: gwei, standard: gwei, fast: gwei, fastest: gwei };
}
