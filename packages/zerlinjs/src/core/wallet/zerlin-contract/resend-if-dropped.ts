import type { AcceptedTransaction } from '../../libs/chain-client/next-nonce.ts';
import type { Services } from '../service.ts';

export interface SentTransaction extends AcceptedTransaction {
  rawTransaction: string;
}

/**
 * Sends a transaction again if the node has dropped it: the same one, as a new one could be carried out beside it.
 * Resolves with whether another transaction has used the nonce.
 */
export async function resendIfDropped(
  { wallet, chain: { web3 } }: Services<'wallet' | 'chain'>,
  { hash, rawTransaction, nonce }: SentTransaction,
): Promise<boolean> {
  if (await web3.getTransaction(hash)) return false;
  if ((await web3.getTransactionCount(wallet.address)) > nonce) return true;
  await wallet.queueTransaction(async () => {
    // The wallet's next transaction may have got the same nonce. This one must not displace it.
    const isFree = (await web3.getTransactionCount(wallet.address, 'pending')) <= nonce;
    if (isFree) await web3.sendRawTransaction(rawTransaction);
  });
  return false;
}
