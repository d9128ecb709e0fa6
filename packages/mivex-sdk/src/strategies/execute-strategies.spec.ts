import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Strategies, Strategy } from '../models/index.ts';
import { executeStrategies, executeStrategiesWithCache } from './execute-strategies.ts';

const caller = '0xAa';
let count = 0;
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  count++; // the cache is one for the whole program
});

const met = (): Strategy => ({ name: 'is-exact-address', params: { addresses: ['0xaA'], count }, addresses: [caller] });
const refused = (): Strategy => ({ ...met(), params: { addresses: [], count } });
const failing = (): Strategy => ({ ...met(), params: { count } });
const unknown = (name: unknown): Strategy => ({ ...met(), name: name as string });

describe('An access rule', () => {
  it.each<[string, Strategies, boolean[][], boolean]>([
    ['without groups', [], [], true],
    ['with an empty group', [[refused()], []], [[false], []], true],
    ['with one group met', [[refused()], [met(), met()]], [[false], [true, true]], true],
    ['with a group half met', [[met(), refused()]], [[true, false]], false],
  ])('%s', async (_, rule, verdicts, isAuthorized) => {
    const answer = await executeStrategies(rule);
    expect(answer.isAuthorized).toBe(isAuthorized);
    expect(answer.strategies.map((group) => group.map((verdict) => verdict.isAuthorized))).toEqual(verdicts);
  });

  it('fails with one of its checks, even if another group is met', async () => {
    await expect(executeStrategies([[met()], [failing()]])).rejects.toBe('addresses has to be an array');
  });

  it.each(['everybody', 'constructor', '__proto__', 'to-string', '', undefined, {}])(
    'with a check named %s fails before any check runs',
    async (name) => {
      const first = met();
      await expect(executeStrategies([[first], [unknown(name)]])).rejects.toBe(`this strategy does not exist ${name}`);
      expect(first).not.toHaveProperty('tokenId');
    },
  );

  it('gives each check the caller’s addresses, without the empty ones, and the room’s token id', async () => {
    const strategy = { ...met(), tokenId: '99', addresses: [caller, null, ''] as string[] };
    expect((await executeStrategies([[strategy]])).strategies[0]![0]!.strategy).toMatchObject({
      tokenId: '0',
      addresses: [caller],
    });

    const { strategies } = await executeStrategies([[{ ...met(), addresses: undefined }]], '7');
    expect(strategies).toMatchObject([[{ isAuthorized: false, strategy: { tokenId: '7', addresses: [] } }]]);
  });
});

describe('A cached verdict', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  const ask = async (strategy: Strategy, tokenId?: string) =>
    (await executeStrategiesWithCache([[strategy]], tokenId)).strategies[0]![0]!;

  it.each([
    { what: 'that admits', strategy: met, seconds: 60 },
    { what: 'that refuses', strategy: refused, seconds: 10 },
  ])('$what holds for $seconds seconds', async ({ strategy, seconds }) => {
    const first = await ask(strategy());

    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
    expect(await ask(strategy())).toBe(first);

    await vi.advanceTimersByTimeAsync(1);
    expect(await ask(strategy())).not.toBe(first);
  });

  it('is shared by equal checks, but not by other rooms or callers', async () => {
    const { strategies } = await executeStrategiesWithCache([[met()], [met()]]);
    expect(strategies[0]![0]).toBe(strategies[1]![0]);

    expect(await ask(met(), '7')).not.toBe(strategies[0]![0]);
    expect(await ask({ ...met(), addresses: ['0xbb'] })).toMatchObject({ isAuthorized: false });
  });

  it('is not kept of a check that failed', async () => {
    const strategy = failing();
    await expect(ask(strategy)).rejects.toBe('addresses has to be an array');
    await expect(ask({ ...strategy })).rejects.toBe('addresses has to be an array');
    expect(console.error).toHaveBeenCalledTimes(2);
  });
});
