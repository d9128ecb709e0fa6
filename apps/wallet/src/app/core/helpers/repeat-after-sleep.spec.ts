import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { repeatAfterSleep } from './repeat-after-sleep';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const price = { old: 1, new: 2 };
const fail = () => Promise.reject(new Error('Connection lost'));

it.each<[string, sleep: number, end: () => Promise<number>, outcome: unknown]>([
  ['was cut off by a sleep', 3_600_000, fail, price.new],
  ['was cut off by a short sleep', 10_000, fail, price.new],
  ['failed while the page was busy', 5_000, fail, new Error('Connection lost')],
  ['came after a sleep', 3_600_000, async () => price.old, price.new],
  ['took long, but without a sleep', 0, async () => price.old, price.old],
  ['failed without a sleep', 0, fail, new Error('Connection lost')],
])('an answer that %s (%i ms) is asked for again only after a sleep', async (_, sleep, end, outcome) => {
  const wait = () => new Promise((resolve) => setTimeout(resolve, 20_000));
  const read = vi.fn(async () => price.new).mockImplementationOnce(() => wait().then(end));
  const answer = repeatAfterSleep(read).catch((error: unknown) => error);

  await vi.advanceTimersByTimeAsync(10_500);
  vi.setSystemTime(Date.now() + sleep); // no timer runs meanwhile
  await vi.advanceTimersByTimeAsync(9_500);
  expect(await answer).toEqual(outcome);
  expect(vi.getTimerCount()).toBe(0);
});
