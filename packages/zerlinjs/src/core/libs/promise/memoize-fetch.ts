/**
 * Caches what `fetch` gives for an address or another key, for `lifetime` milliseconds. Failures are not cached, so
 * the next call retries.
 */
export function memoizeFetch<Key extends string, Value>(
  fetch: (address: Key) => Promise<Value>,
  lifetime = Infinity,
): (address: Key) => Promise<Value> {
  const fetched = new Map<Key, Promise<Value>>();
  return (address) => {
    const known = fetched.get(address);
    if (known) return known;
    const value = fetch(address);
    fetched.set(address, value);
    const forget = () => fetched.delete(address);
    value.then(() => lifetime < Infinity && setTimeout(forget, lifetime), forget);
    return value;
  };
}
