/** The chain comes first. When the store fails, the failure carries what the chain did: it can't be made again. */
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
