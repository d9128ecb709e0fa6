/** Caches `fetch` by URL. Failures are not cached, so the next call retries. */
export function memoizeFetch<Value>(fetch: (address: string) => Promise<Value>): (address: string) => Promise<Value> {
  const fetched = new Map<string, Promise<Value>>();
  return (address) => {
    const known = fetched.get(address);
    if (known) return known;
    const value = fetch(address);
    fetched.set(address, value);
    value.catch(() => fetched.delete(address));
    return value;
  };
}
