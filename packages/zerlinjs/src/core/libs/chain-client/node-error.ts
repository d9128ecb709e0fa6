import { BaseError, BlockNotFoundError, HttpRequestError, RawContractError, RpcRequestError, TimeoutError } from 'viem';
import { SendFailure } from '../../../models/send-result.ts';
import { isUnset } from '../addresses.ts';
import { UnreachableError } from '../unreachable-error.ts';

/** A JSON-RPC error, with the node's original message. */
export class NodeError extends Error {
  override name = 'NodeError';
  readonly code?: number;
  readonly data?: unknown;

  constructor({ message, code, data }: { message: string; code?: number; data?: unknown }) {
    super(message);
    this.code = code;
    this.data = data;
  }
}

/** Whether the contract refuses to answer, as it does for a certificate that does not exist. */
export const isRevert = (error: unknown): boolean =>
  error instanceof NodeError && /revert|execution error/i.test(error.message);

/** Empty if the contract refuses to answer, or answers the zero address instead. Rejects on an outage. */
export const ifExisting = (answer: Promise<string>): Promise<string> =>
  answer.then(
    (address) => (isUnset(address) ? '' : address),
    (error: unknown) => {
      if (isRevert(error)) return '';
      throw error;
    },
  );

/** Each kind of node has its own words for a transaction that it has already, or that it may have passed on in time. */
const mayHaveIt = /already|\bknown|same hash|timed out|timeout|deadline|internal error/i;

/** Whether a node has refused the transaction itself, and not a second copy: browsers repeat a cut-off request. */
export const isRefusedTransaction = (error: unknown): boolean =>
  error instanceof SendFailure
    ? isRefusedTransaction(error.error)
    : error instanceof NodeError && !mayHaveIt.test(error.message);

/** Whether a node has refused the transaction because the sender can't pay for it. */
export const lacksCoins = (error: unknown): boolean => /insufficient ?funds|upfront cost/i.test(String(error));

/** Unwraps viem's errors, because callers match on the node's original `message`. */
export async function unwrapRpcError<Result>(answer: Promise<Result>): Promise<Result> {
  try {
    return await answer;
  } catch (error) {
    if (!(error instanceof BaseError)) throw error;
    const refusal = error.walk((cause) => cause instanceof RpcRequestError) as RpcRequestError | null;
    if (refusal) throw new NodeError({ message: refusal.details, code: refusal.code, data: refusal.data });
    // One call of a batch was refused, so the node itself has no message.
    if (error.walk((cause) => cause instanceof RawContractError))
      throw new NodeError({ message: 'execution reverted' });
    if (error instanceof BlockNotFoundError) throw new NodeError({ message: error.shortMessage });
    const message = `${error.shortMessage} ${error.details}`.trim();
    throw isUnanswered(error) ? new UnreachableError(message, { cause: error }) : new Error(message, { cause: error });
  }
}

/** Whether no node has answered. A hotspot's login page in place of the reply is no answer. */
const isUnanswered = (error: BaseError): boolean =>
  !!error.walk(
    (cause) => cause instanceof TimeoutError || (cause instanceof HttpRequestError && cause.status === undefined),
  );
