import { SendFailure, type SendResult, type TransactionReceipt } from '../../../models/send-result.ts';
import { NodeError } from '../../libs/chain-client/node-error.ts';
import { UnconfirmedError } from '../../libs/unreachable-error.ts';
import { askingSeconds, untilAnswered } from './until-answered.ts';

/** `isReplaced` is asked after so many questions for the receipt: after 11 seconds, and then every 20. */
const questionsBetween = 10;

/**
 * Polls for a transaction's receipt. Throws a `SendFailure` on revert or timeout, and once `isReplaced` has twice in a
 * row found its nonce used by another one: of several nodes, one can know the nonce before another has the receipt.
 */
export async function waitUntilMined(
  hash: string,
  getReceipt: (hash: string) => Promise<TransactionReceipt | null>,
  isReplaced: () => Promise<boolean> = async () => false,
): Promise<SendResult> {
  let questions = 0;
  let timesReplaced = 0;
  const look = async (): Promise<void> => {
    timesReplaced = (await isReplaced().catch(() => false)) ? timesReplaced + 1 : 0;
    questions = 0;
  };
  const receipt = await untilAnswered(async () => {
    const mined = await getReceipt(hash);
    if (mined) return mined;
    if (++questions === questionsBetween) void look(); // beside the polling, as the node may take its time
    return timesReplaced < 2 ? undefined : null;
  });
  // The error that a node gives for a transaction whose nonce was used.
  if (receipt === null) return throwSendFailure(new NodeError({ message: 'OldNonce: another transaction used it' }));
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
