import { Injectable } from '@angular/core';
import { fetchGasStation, type GasPrices } from '@zerlin/gas-station';
import { withTimeout } from '@zerlin/zerlinjs/promise';

/** A user waits for the price, and the station's own retries may take 40 s. */
const timeLimit = 4_000;

/** What gas costs, for the transactions of dApps. */
@Injectable({ providedIn: 'root' })
export class GasStationService {
  /** Chain 1's prices when the chain's own station gives none. */
  async fetchGasStation(chainId: number | string): Promise<GasPrices> {
    return pricesOf(chainId).catch(() => pricesOf(1));
  }
}

async function pricesOf(chainId: number | string): Promise<GasPrices> {
  const prices = await withTimeout(timeLimit, fetchGasStation(chainId));
  if (!Number.isFinite(prices.fastest) || prices.fastest < 0) throw new Error('The gas station gives no price');
  return prices;
}
