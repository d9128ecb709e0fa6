import { SendFailure } from '../../../models/send-result.ts';
import { isRefusedTransaction } from '../../libs/chain-client/node-error.ts';
import type { PreparedTransaction } from '../services/utils-service/prepare-transaction.ts';

type Slot = Pick<PreparedTransaction, 'chainId' | 'from' | 'nonce'>;

/** A transaction that a wallet is sending, or waiting for. */
export interface Sending {
  /** Known once the transaction is prepared. */
  slot?: Slot;
  /** Each resolves once the node has accepted a transaction that cancels this one. */
  cancellations: Promise<unknown>[];
}

/** What all wallets of the program are sending, since several can have the same account. */
const sendings = new Set<Sending>();

/**
 * Runs `send`. If the transaction was cancelled, the error is none that `isRefusedTransaction` knows: what another
 * phone's transaction has displaced may be sent anew, but not what the wallet itself has cancelled.
 */
export async function failIfCancelled<Result>(sending: Sending, send: () => Promise<Result>): Promise<Result> {
  sendings.add(sending);
  try {
    return await send();
  } catch (error) {
    if (!isRefusedTransaction(error) || !(await isAnyDone(sending.cancellations))) throw error;
    throw new SendFailure(new Error('OldNonce: the wallet has cancelled the transaction'));
  } finally {
    sendings.delete(sending);
  }
}

/** Notes that `submission` replaces the transaction that was sent with this nonce. */
export function noteCancellation(slot: Slot, submission: Promise<unknown>): void {
  for (const sending of sendings) {
    if (sending.slot && keyOf(sending.slot) === keyOf(slot)) sending.cancellations.push(submission);
  }
}

const keyOf = ({ chainId, from, nonce }: Slot): string => [chainId, from.toLowerCase(), Number(nonce)].join();

const isAnyDone = (works: Promise<unknown>[]): Promise<boolean> =>
  Promise.any(works).then(
    () => true,
    () => false,
  );
