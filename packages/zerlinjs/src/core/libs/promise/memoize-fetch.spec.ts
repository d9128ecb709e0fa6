import { expect, it, vi } from 'vitest';
import { memoizeFetch } from './memoize-fetch.ts';

it('lets a Node.js process end before the answer is forgotten', async () => {
  const timers = vi.spyOn(globalThis, 'setTimeout');
  await memoizeFetch(async () => 'answer', 60_000)('a');

  expect(timers.mock.results.map(({ value }) => (value as NodeJS.Timeout).hasRef())).toEqual([false]);
});
