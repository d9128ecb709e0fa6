/** Milliseconds. */
const timeLimit = 60_000;

/** Fails if the work takes too long, whatever the nodes do that it asks. The signal tells when nobody waits any more. */
export async function withinTimeLimit<Value>(work: (signal: AbortSignal) => Promise<Value>): Promise<Value> {
  const end = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error('The access check takes too long')), timeLimit);
  });
  try {
    return await Promise.race([work(end.signal), late]);
  } finally {
    clearTimeout(timer);
    end.abort();
  }
}
