/** A cache keeps nothing of a read that fails: so an incomplete value leaves it as a failure. */
class Incomplete extends Error {
  readonly value: unknown;

  constructor(value: unknown) {
    super('A part of it can’t be had now');
    this.value = value;
  }
}

/** Reads through a cache. What is not whole reaches its readers, but is read again next time and replaces nothing. */
export async function keptIfWhole<Value>(
  read: () => Promise<Value>,
  isWhole: (value: Value) => boolean,
  throughCache: (read: () => Promise<Value>) => Promise<Value>,
): Promise<Value> {
  try {
    return await throughCache(async () => {
      const value = await read();
      if (!isWhole(value)) throw new Incomplete(value);
      return value;
    });
  } catch (error) {
    if (error instanceof Incomplete) return error.value as Value;
    throw error;
  }
}
