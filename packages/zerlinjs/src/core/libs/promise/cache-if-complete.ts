/** Carries an incomplete value past the cache, which stores nothing when a read throws. */
class IncompleteValueError extends Error {
  readonly value: unknown;

  constructor(value: unknown) {
    super('A part of it can’t be had now');
    this.value = value;
  }
}

/** Reads through a cache. An incomplete value is returned but not cached, and never overwrites a cached one. */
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
