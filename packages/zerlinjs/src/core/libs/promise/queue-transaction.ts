import { runInQueue } from './run-in-queue.ts';

/**
 * Runs an account's sends on a chain one after the other, whoever asks for them: until the node has a transaction, the
 * next one would get the same nonce.
 */
export const queueTransaction = <Result>(
  chainId: number,
  address: string,
  send: () => Promise<Result>,
): Promise<Result> => runInQueue(`${chainId}/${address.toLowerCase()}`, send);
