/** Caches what `fetch` gives for an address or another key. Failures are not cached, so the next call retries. */
export function memoizeFetch<Key extends string, Value>(
  fetch: (address: Key) => Promise<Value>,
): (address: Key) => Promise<Value> {
  const fetched = new Map<Key, Promise<Value>>();
  return (address) => {
    const known = fetched.get(address);
    if (known) return known;
    const value = fetch(address);
    fetched.set(address, value);
    value.catch(() => fetched.delete(address));
    return value;
  };
}
