const longest = 300;

/**
 * The beginning of a text that anybody could write. A mere slice would keep the whole text in memory. Of a list or record,
 * which can be as long, it only says that it is one.
 */
export function shorten(value: unknown): string {
  const text = typeof value === 'object' ? Object.prototype.toString.call(value) : String(value);
  return text.length > longest ? Array.from(text.slice(0, longest)).join('') : text;
}
