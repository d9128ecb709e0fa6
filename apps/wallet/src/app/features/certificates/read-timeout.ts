/** Milliseconds allowed for one read through the SDK, which may ask several servers in turn. */
export const readTimeout = 30_000;
