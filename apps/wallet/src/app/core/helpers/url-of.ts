/** Appends path segments to a base address. A segment may come from a link or a server: it can't change the path. */
export function urlOf(base: string, ...segments: (string | number)[]): string {
  // Browsers resolve dot segments even when they are encoded.
  if (segments.some((segment) => /^\.{0,2}$/.test(String(segment)))) throw new Error('Invalid path segment');
  return [base, ...segments.map(encodeURIComponent)].join('/');
}
