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
