import type { Network } from '@zerlin/deployment';
import { Zerlin, type ZerlinWalletBuilder } from '@zerlin/zerlinjs';

/**
 * Builds wallets that are not the user's, with the SDK's own defaults: by default on `testnet`, like the SDK. Only code
 * that is loaded on demand may import this file, as it brings the whole SDK along.
 */
export async function initPlainSdk(network?: Network): Promise<ZerlinWalletBuilder> {
  return new Zerlin().init(network);
}
