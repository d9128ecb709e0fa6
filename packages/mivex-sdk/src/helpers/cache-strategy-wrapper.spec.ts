import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Strategy, StrategyReturn } from '../models/index.ts';
import { CacheStrategyWrapper } from './cache-strategy-wrapper.ts';

const strategy: Strategy = { name: 'owner-of', params: { chainId: '137', address: '0x1' } };
const verdict = (isAuthorized: boolean): StrategyReturn => ({ isAuthorized, strategy });

describe('The cache of verdicts', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it.each([
    [true, 60_000],
    [false, 10_000],
  ])('keeps the answer %s for %i ms', async (isAuthorized, lifetime) => {
    const cache = new CacheStrategyWrapper();
    const run = vi.fn(async () => verdict(isAuthorized));
    const sameInAnotherOrder = { params: { address: '0x1', chainId: '137' }, name: 'owner-of' };

    await cache.execute(strategy, run);
    vi.advanceTimersByTime(lifetime - 1);
    await cache.execute(sameInAnotherOrder, run);
    expect(run).toHaveBeenCalledTimes(1);

    vi.advanceTimersByTime(1);
    await cache.execute(strategy, run);
    expect(run).toHaveBeenCalledTimes(2);
  });

  it('forgets the first answers before they fill the memory, be it by few checks with many members', () => {
    const params = Object.fromEntries(Array.from({ length: 100_000 }, (_, id) => [`member${id}`, id]));
    const cache = new CacheStrategyWrapper();
    const checks = ['0xa', '0xb', '0xc', '0xd'].map((visitor) => ({ ...strategy, params, addresses: [visitor] }));
    for (const check of checks) cache.addStrategyCache(check, Promise.resolve(verdict(true)), 60_000);

    expect([cache.exist(checks[0]!), cache.exist(checks[3]!)]).toEqual([false, true]);
  });

  it('keeps no failure', async () => {
    const cache = new CacheStrategyWrapper();
    const failing = () => Promise.reject(new Error('The node is down'));

    await expect(cache.execute(strategy, failing)).rejects.toThrow('The node is down');
    await expect(cache.execute(strategy, async () => verdict(true))).resolves.toEqual(verdict(true));
  });
});
