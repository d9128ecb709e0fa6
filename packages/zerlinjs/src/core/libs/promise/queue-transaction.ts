import { runInQueue } from './run-in-queue.ts';

let sends = 0;

/** Grows with each send that has ended, of any account. A nonce that was asked for before may be taken by now. */
export const countSends = (): number => sends;

/**
 * Runs an account's sends on a chain one after the other, whoever asks for them: until the node has a transaction, the
 * next one would get the same nonce.
 */
export const queueTransaction = <Result>(
  chainId: number,
  address: string,
  send: () => Promise<Result>,
): Promise<Result> => runInQueue(`${chainId}/${address.toLowerCase()}`, () => send().finally(() => sends++));
