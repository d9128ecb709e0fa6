/** One access check. A room description holds it; the caller's addresses and the room's id are added before it runs. */
export interface Strategy {
  /** The check to run, in kebab case: "erc-20-balance-of". */
  name: string;
  params?: Record<string, unknown>;
  /** The wallet addresses of the caller under test. */
  addresses?: string[];
  /** The room's token id. */
  tokenId?: string;
  /** URL of a picture of the token. */
  logo?: string;
  /** Where the token can be had. */
  acquireURLs?: unknown;
  [member: string]: unknown;
}

/** An access rule: one group must pass, and a group passes when all its checks do. */
export type Strategies = Strategy[][];
