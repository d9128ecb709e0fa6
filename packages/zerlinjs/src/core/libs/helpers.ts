/** Makes a record and every record inside it read-only. */
export function deepFreeze<Value extends object>(record: Value): Value {
  for (const value of Object.values(record)) {
    if (typeof value === 'object' && value !== null) deepFreeze(value);
  }
  return Object.freeze(record);
}

/** A promise with the two functions that settle it, for code that ends in a callback. */
export function flatPromise<Value>() {
  let resolve!: (value: Value) => void;
  let reject!: (reason: unknown) => void;
  const promise = new Promise<Value>((...settle) => ([resolve, reject] = settle));
  return { promise, resolve, reject };
}

export const isNullOrUndefined = (value: unknown): value is null | undefined => value == null;

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** For what the cache keeps of issuers' documents: a check that holds is lasting, any other one is made again. */
export const isAuthentic = (checked: unknown): boolean =>
  isRecord(checked) && checked['isAuthentic'] === true && isRecord(checked['data']);

/** Oldest block first. */
export function sortEvents(left: { blockNumber: number }, right: { blockNumber: number }): -1 | 0 | 1 {
  if (left.blockNumber > right.blockNumber) return 1;
  return left.blockNumber < right.blockNumber ? -1 : 0;
}
