/** Maps each record once, so that a list redraws only the entries whose records have changed. */
export function mapOnce<From extends object, To>(map: (record: From) => To): (record: From) => To {
  const mapped = new WeakMap<From, To>();
  return (record) => {
    if (!mapped.has(record)) mapped.set(record, map(record));
    return mapped.get(record)!;
  };
}
