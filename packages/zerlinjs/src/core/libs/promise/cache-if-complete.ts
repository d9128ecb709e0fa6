/** A cache keeps nothing of a read that fails: so an incomplete value leaves it as a failure. */
class IncompleteValueError extends Error {
  readonly value: unknown;

  constructor(value: unknown) {
    super('A part of it can’t be had now');
    this.value = value;
  }
}

/** Reads through a cache. What is not whole reaches its readers, but is read again next time and replaces nothing. */
export async function cacheIfComplete<Value>(
  read: () => Promise<Value>,
  isComplete: (value: Value) => boolean,
  throughCache: (read: () => Promise<Value>) => Promise<Value>,
): Promise<Value> {
  try {
    return await throughCache(async () => {
      const value = await read();
      if (!isComplete(value)) throw new IncompleteValueError(value);
      return value;
    });
  } catch (error) {
    if (error instanceof IncompleteValueError) return error.value as Value;
    throw error;
  }
}
