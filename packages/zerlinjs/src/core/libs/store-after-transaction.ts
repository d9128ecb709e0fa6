/**
 * Sends a transaction, then stores its content. The address of the content's server is found first: a transaction can't
 * be undone or repeated. For that reason a store error carries its result as `written`.
 */
export async function storeAfterTransaction<Result extends object>(
  serverUrl: Promise<string>,
  send: () => Promise<Result>,
  store: (written: Result, server: string) => Promise<unknown>,
): Promise<Result> {
  const server = await serverUrl;
  const written = await send();
  try {
    await store(written, server);
    return written;
  } catch (error) {
    throw Object.assign(error as Error, { written });
  }
}
