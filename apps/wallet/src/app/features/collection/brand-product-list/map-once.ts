/**
 * Maps each record once, and again only with another `context`, so that a list redraws only the entries that have
 * changed.
 */
export function mapOnce<From extends object, Context, To>(
  map: (record: From, context: Context) => To,
): (record: From, context: Context) => To {
  const mapped = new WeakMap<From, { context: Context; result: To }>();
  return (record, context) => {
    const last = mapped.get(record);
    if (last && last.context === context) return last.result;
    const result = map(record, context);
    mapped.set(record, { context, result });
    return result;
  };
}
