import { askPatiently } from '../promise/ask-patiently.ts';
import { countSends } from '../promise/queue-transaction.ts';
import type { ChainClient } from './chain-client.ts';

export interface NextNonce {
  nonce: number;
  /**
   * To be added to the gas limit. Above 0 only if the nonce was that of a dropped transaction: an equal one would have the
   * same hash, and so count as done once that is.
   */
  extraGas: number;
}

/** By chain and account, of all wallets of the program. */
const lastNonces = new Map<string, number>();

const keyOf = (chainId: number, address: string): string => `${chainId}/${address.toLowerCase()}`;

/** To be called once a node has accepted the account's transaction. */
export function noteNonce(chainId: number, address: string, nonce: number): void {
  lastNonces.set(keyOf(chainId, address), nonce);
}

/**
 * The nonce of the account's next transaction. If the node names one that was just used, it is asked again for some
 * seconds: of several nodes behind the same URL, not all have heard of the last transaction. After that, they have dropped
 * it.
 */
export async function nextNonce(
  node: Pick<ChainClient, 'getTransactionCount'>,
  chainId: number,
  address: string,
): Promise<NextNonce> {
  const lastNonce = lastNonces.get(keyOf(chainId, address)) ?? -1;
  const ask = () => node.getTransactionCount(address, 'pending');
  const nonce = await askPatiently(ask, (free) => free > lastNonce);
  return { nonce, extraGas: nonce > lastNonce ? 0 : countSends() };
}
