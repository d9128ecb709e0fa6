import { SendFailure, type SendResult, type TransactionReceipt } from '../../../models/send-result.ts';
import { pause } from '../../libs/promise/pause.ts';

const firstPause = 100;
const longestPause = 2_000;
const timeout = 750_000;

/** Asks for an accepted transaction's receipt until there is one; fails when the contract has refused it. */
export async function waitUntilMined(
  hash: string,
  getReceipt: (hash: string) => Promise<TransactionReceipt | null>,
): Promise<SendResult> {
  const end = Date.now() + timeout;
  for (let wait = firstPause; Date.now() < end; wait = Math.min(2 * wait, longestPause)) {
    // A request that fails says nothing about the transaction.
    const receipt = await getReceipt(hash).catch(() => null);
    if (receipt && hasFailed(receipt))
      return throwSendFailure(new Error('The contract refused the transaction'), receipt);
    if (receipt) return { receipt };
    await pause(wait);
  }
  return throwSendFailure(new Error(`The transaction ${hash} was not mined within ${timeout / 1000} seconds`));
}

export function throwSendFailure(error: Error, receipt?: TransactionReceipt): never {
  console.error(error);
  throw new SendFailure(error, receipt);
}

/** A browser's extension gives the status as the node writes it. */
const hasFailed = ({ status }: TransactionReceipt) => status === false || (status as unknown) === '0x0';
