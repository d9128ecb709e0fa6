import { deployment } from '@zerlin/deployment';
import type { ZerlinConfiguration } from '../../../../models/configuration.ts';
import { serverClock } from '../../../libs/server-clock.ts';

/** Asks the indexing API for its time, unless that is known. Never rejects, and does not take long. */
export function learnServerTime({ zerlinHttpClient, ...settings }: ZerlinConfiguration): Promise<void> {
  const { blockchainProxy, chainId, smartAsset } = settings;
  const host = blockchainProxy?.host || deployment.services.indexing;
  // A list that is always empty: a server may expose no headers with its error pages.
  const url = `${host}/${chainId}/contract/${smartAsset?.address}/Transfer?toBlock=0&fromBlock=0`;
  return serverClock.ask(() => zerlinHttpClient.readDate(url));
}
