/** A server or chain has given no answer. What was asked about may be good. */
export class UnreachableError extends Error {
  override name = 'UnreachableError';
}
