/** For a promise that may be awaited late or never: prevents an unhandled rejection. Awaiting it still throws. */
export function deferRejection<Value>(read: Promise<Value>): Promise<Value> {
  read.catch(() => undefined);
  return read;
}
