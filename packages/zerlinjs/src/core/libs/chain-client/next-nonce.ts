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

export interface AcceptedTransaction {
  nonce: number;
  hash: string;
  /** The URL of the node that has given the receipt. Not just a flag: a test can start a new chain with the same id. */
  receiptFrom?: string;
}

/** The last accepted transaction of each account on each chain, whichever wallet of the program has sent it. */
const lastSent = new Map<string, AcceptedTransaction>();

const keyOf = (chainId: number, address: string): string => `${chainId}/${address.toLowerCase()}`;

/** To be called once a node has accepted the account's transaction. Its `receiptFrom` can be set later. */
export function noteNonce(chainId: number, address: string, sent: AcceptedTransaction): void {
  lastSent.set(keyOf(chainId, address), sent);
}

/**
 * The nonce of the account's next transaction. A node can name one that was just used, as of several behind the same URL
 * not all have heard of the last transaction. If that has a receipt, the next nonce is the one above it. Otherwise the
 * node is asked again for some seconds. After that, it has dropped the transaction.
 */
export async function nextNonce(
  node: Pick<ChainClient, 'url' | 'getTransactionCount' | 'getTransactionReceipt'>,
  chainId: number,
  address: string,
): Promise<NextNonce> {
  const last = lastSent.get(keyOf(chainId, address));
  const lastNonce = last?.nonce ?? -1;
  const isMined = async ({ hash, receiptFrom }: AcceptedTransaction) =>
    receiptFrom === node.url || (await node.getTransactionReceipt(hash).catch(() => null));
  const ask = async (): Promise<number> => {
    const free = await node.getTransactionCount(address, 'pending');
    return last && free <= lastNonce && (await isMined(last)) ? lastNonce + 1 : free;
  };
  const nonce = await askPatiently(ask, (free) => free > lastNonce);
  return { nonce, extraGas: nonce > lastNonce ? 0 : countSends() };
}
