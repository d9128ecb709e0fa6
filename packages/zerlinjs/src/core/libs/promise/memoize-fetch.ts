/** Fetches each address once; what failed is fetched again when it is next asked for. */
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
