/** Looked up at the time of the call, so that a replaced `fetch` of the page is honoured. */
export const fetch: typeof globalThis.fetch = (path, options) => globalThis.fetch(path, options);
