const host = globalThis as { document?: unknown; process?: { versions?: { node?: string } } };

/** The SDK runs in a web page. */
export const isBrowser = host.document !== undefined;

/** The SDK runs in Node.js. */
export const isNode = host.process?.versions?.node !== undefined;
