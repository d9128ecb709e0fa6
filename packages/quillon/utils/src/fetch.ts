/** Looks up the global `fetch` on each call, so that a later replacement is used. */
export const fetch: typeof globalThis.fetch = (path, options) => globalThis.fetch(path, options);
