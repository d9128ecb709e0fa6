import { isRefusedTransaction } from '../../libs/chain-client/node-error.ts';
import { askAgain } from '../../libs/promise/ask-again.ts';
import type { Services } from '../service.ts';

/** Milliseconds. */
const patience = 30_000;

/**
 * Whether a wallet without coins gets its first one after a refused transaction, which can then be sent. The maker's
 * gateway gives each newcomer a coin to pay with, which can come some blocks after the wallet has asked for a nonce.
 */
export async function getsFirstCoin({ wallet, chain }: Services<'wallet' | 'chain'>, error: unknown): Promise<boolean> {
  const hasCoins = async () => BigInt(await chain.web3.getBalance(wallet.address)) > 0n;
  if (!isRefusedTransaction(error) || (await hasCoins().catch(() => true))) return false;
  return askAgain(() => hasCoins().catch(() => false), Boolean, patience);
}
