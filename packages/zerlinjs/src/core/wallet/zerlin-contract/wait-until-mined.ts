import { SendFailure, type SendResult, type TransactionReceipt } from '../../../models/send-result.ts';
import { UnconfirmedError } from '../../libs/unreachable-error.ts';
import { askingSeconds, untilAnswered } from './until-answered.ts';

/** Polls for a transaction's receipt. Throws a `SendFailure` on revert or timeout. */
export async function waitUntilMined(
  hash: string,
  getReceipt: (hash: string) => Promise<TransactionReceipt | null>,
): Promise<SendResult> {
  const receipt = await untilAnswered(async () => (await getReceipt(hash)) ?? undefined);
  if (!receipt)
    return throwSendFailure(
      new UnconfirmedError(`The transaction ${hash} was not mined within ${askingSeconds} seconds`),
    );
  if (hasFailed(receipt)) return throwSendFailure(new Error('The contract refused the transaction'), receipt);
  return { receipt };
}

export function throwSendFailure(error: Error, receipt?: TransactionReceipt): never {
  console.error(error);
  throw new SendFailure(error, receipt);
}

/** A browser extension returns the raw RPC status, "0x0", instead of false. */
const hasFailed = ({ status }: TransactionReceipt) => status === false || (status as unknown) === '0x0';
