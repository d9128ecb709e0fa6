import type { Network } from '@zerlin/deployment';
import type { ZerlinWalletBuilder } from '@zerlin/zerlinjs';

/** Builds wallets that are not the user's, with the SDK's own defaults: by default on `testnet`, like the SDK. */
export async function initPlainSdk(network?: Network): Promise<ZerlinWalletBuilder> {
  const { Zerlin } = await import('@zerlin/zerlinjs');
  return new Zerlin().init(network);
}
