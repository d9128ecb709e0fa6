import type { Strategy } from './strategy.ts';

export const ErrorCode = { SUCCESS: 0, NOTENOUGH: 1, NOTOWNER: 2 } as const;
export type ErrorCode = (typeof ErrorCode)[keyof typeof ErrorCode];

/** The verdict on one check. */
export interface StrategyReturn {
  isAuthorized: boolean;
  /**
   * The check as it ran, with addresses and token id. Whatever lies inside its members, and inside those of its `params`, is
   * read-only, as all visitors share it.
   */
  strategy: Strategy;
  /**
   * For the user. Like `code`, absent when a caller without addresses is asked to own the room, and when the chain can't
   * say who owns it.
   */
  message?: string;
  code?: ErrorCode;
  /** Only for the balance checks. Its shape differs by check. */
  details?: unknown;
  /** Only for the balance checks. */
  enrichedInformations?: EnrichedInformations;
}

export interface EnrichedInformations {
  logo?: string;
  symbol?: string;
  name?: string;
  acquireURLs?: unknown;
}

/** The verdict on an access rule, with those on its checks in the same order. */
export interface StrategiesReturn {
  isAuthorized: boolean;
  strategies: StrategyReturn[][];
}
