/** Stores content after its transaction. That can't be repeated, so a store error carries its result as `written`. */
export async function storeAfterTransaction<Result extends object>(
  written: Result,
  store: () => Promise<unknown>,
): Promise<Result> {
  try {
    await store();
    return written;
  } catch (error) {
    throw Object.assign(error as Error, { written });
  }
}
