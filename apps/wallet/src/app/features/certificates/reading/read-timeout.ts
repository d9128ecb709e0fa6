/** Milliseconds allowed for one read through the SDK, which may ask several servers in turn. */
export const readTimeout = 30_000;

/** Milliseconds for asking the chain or a server what came of a claim, a transfer or a declaration. */
export const recheckTimeout = 5000;
