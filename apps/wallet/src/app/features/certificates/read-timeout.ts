/** Milliseconds allowed for one read through the SDK, which may ask several servers in turn. */
export const readTimeout = 30_000;

/** Milliseconds for which a failed claim or declaration waits to learn from the server or the chain what came of it. */
export const recheckTimeout = 5000;
