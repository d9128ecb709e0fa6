/**
 * The text by which a value of a document is hashed. It is not the value's JSON: every object gives the same text, and
 * nested lists flatten. Imprints on the chain rest on it.
 */
export function toString(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (Array.isArray(value)) return value.map(toString).join(',');
  return typeof value === 'object' ? '[object Object]' : String(value);
}
