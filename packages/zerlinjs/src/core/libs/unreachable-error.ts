import { SendFailure } from '../../models/send-result.ts';

/** A server or chain has given no answer. What was asked about may be good. */
export class UnreachableError extends Error {
  override name = 'UnreachableError';
}

/** A transaction was sent, and the chain has neither confirmed nor refused it for a long time. It still may. */
export class UnconfirmedError extends Error {
  override name = 'UnconfirmedError';
}

/** Whether a transaction may still go through, although its sender no longer waits for it. */
export const isUnconfirmed = (error: unknown): boolean =>
  error instanceof UnconfirmedError || (error instanceof SendFailure && isUnconfirmed(error.error));
