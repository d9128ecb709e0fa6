/** A server or chain has given no answer. What was asked about may be good. */
export class UnreachableError extends Error {
  override name = 'UnreachableError';
}

/** A transaction was sent, and the chain has neither confirmed nor refused it for a long time. It still may. */
export class UnconfirmedError extends Error {
  override name = 'UnconfirmedError';
}
