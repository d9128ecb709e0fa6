/** Chain ids by name, and names by chain id. */
export const network = { polygon: 137, mumbai: 80001, 137: 'polygon', 80001: 'mumbai' } as const;
