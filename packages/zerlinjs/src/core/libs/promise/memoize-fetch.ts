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
    // In Node.js a timer is an object, and would keep the process awake. In browsers it is a number.
    const forgetLater = () => (setTimeout(forget, lifetime) as { unref?(): void }).unref?.();
    value.then(lifetime < Infinity ? forgetLater : undefined, forget);
    return value;
  };
}
