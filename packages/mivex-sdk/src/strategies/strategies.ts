import type { Strategy, StrategyReturn } from '../models/index.ts';
import { erc20BalanceOf } from './erc-20-balance-of.ts';
import { erc721BalanceOf } from './erc-721-balance-of.ts';
import { erc721BalanceOfIssuedBy } from './erc-721-balance-of-issued-by.ts';
import { erc721OwnerOf } from './erc-721-owner-of.ts';
import { isExactAddress } from './is-exact-address.ts';
import { roomOwner } from './room-owner.ts';

/** Once the signal is aborted, nobody waits for the verdict any more. */
type Check = (strategy: Strategy, signal: AbortSignal) => Promise<StrategyReturn>;

/** The access checks by name. A map, because a description may also ask for "constructor". */
export const strategies: ReadonlyMap<string, Check> = new Map(
  Object.entries({
    erc20BalanceOf,
    erc721BalanceOf,
    erc721OwnerOf,
    erc721BalanceOfIssuedBy,
    isExactAddress,
    roomOwner,
  }),
);
