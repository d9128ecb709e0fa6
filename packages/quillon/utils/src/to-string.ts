/**
 * The text by which a value of a document is hashed. It is not the value's JSON: every object gives the same text, and
 * nested lists flatten. Changing this would invalidate the imprints on the chain.
 */
export function toString(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (Array.isArray(value)) return value.map(toString).join(',');
  return typeof value === 'object' ? '[object Object]' : String(value);
}
