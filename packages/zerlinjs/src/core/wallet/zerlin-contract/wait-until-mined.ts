import { SendFailure, type SendResult, type TransactionReceipt } from '../../../models/send-result.ts';
import { pause } from '../../libs/promise/pause.ts';

const firstPause = 100;
const longestPause = 2_000;
const timeout = 750_000;

/** Polls for a transaction's receipt, with backoff. Throws a `SendFailure` on revert or timeout. */
export async function waitUntilMined(
  hash: string,
  getReceipt: (hash: string) => Promise<TransactionReceipt | null>,
): Promise<SendResult> {
  const end = Date.now() + timeout;
  for (let wait = firstPause; ; wait = Math.min(2 * wait, longestPause)) {
    // Asked before the receipt: a phone may have slept for hours, and the transaction have been mined meanwhile.
    const isLate = Date.now() >= end;
    // A failed request doesn't mean that the transaction failed, so keep polling.
    const receipt = await getReceipt(hash).catch(() => null);
    if (receipt && hasFailed(receipt))
      return throwSendFailure(new Error('The contract refused the transaction'), receipt);
    if (receipt) return { receipt };
    if (isLate) break;
    await pause(wait);
  }
  return throwSendFailure(new Error(`The transaction ${hash} was not mined within ${timeout / 1000} seconds`));
}

export function throwSendFailure(error: Error, receipt?: TransactionReceipt): never {
  console.error(error);
  throw new SendFailure(error, receipt);
}

/** A browser extension returns the raw RPC status, "0x0", instead of false. */
const hasFailed = ({ status }: TransactionReceipt) => status === false || (status as unknown) === '0x0';
