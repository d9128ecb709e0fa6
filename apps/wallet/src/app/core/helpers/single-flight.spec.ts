import { expect, it, vi } from 'vitest';
import { singleFlight } from './single-flight';

it('runs once for calls that overlap, and again after it has succeeded or failed', async () => {
  const action = vi.fn(async (tap: number) => {
    if (tap === 3) throw new Error('refused');
    return tap;
  });
  const guarded = singleFlight(action);

  expect(await Promise.all([guarded(1), guarded(2)])).toEqual([1, 1]);
  await expect(guarded(3)).rejects.toThrow('refused');
  expect(await guarded(4)).toBe(4);
  expect(action.mock.calls).toEqual([[1], [3], [4]]);
});

it('with keys, runs at once for calls with different ones', async () => {
  const action = vi.fn(async (answer: string, _tap: number) => answer);
  const guarded = singleFlight(action, (answer) => answer);

  expect(await Promise.all([guarded('yes', 1), guarded('no', 2), guarded('yes', 3)])).toEqual(['yes', 'no', 'yes']);
  expect(action.mock.calls).toEqual([
    ['yes', 1],
    ['no', 2],
  ]);
});
