/** For a read that starts before it is known to be needed: its failure counts only for whoever awaits it. */
export function deferRejection<Value>(read: Promise<Value>): Promise<Value> {
  read.catch(() => undefined);
  return read;
}
