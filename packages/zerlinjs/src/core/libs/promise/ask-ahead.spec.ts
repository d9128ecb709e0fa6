import { afterEach, expect, it, vi } from 'vitest';
import { askAhead } from './ask-ahead.ts';

afterEach(() => vi.useRealTimers());

it.each<[string, asked: string[], wait: number, times: number]>([
  ['nothing was asked', [], 0, 1],
  ['it was just asked', ['nonce', 'nonce'], 4999, 1],
  ['it was asked too long ago', ['nonce'], 5000, 2],
  ['something else was asked', ['price'], 0, 2],
  ['the question has failed', ['outage'], 0, 2],
])('an answer is asked for when %s: %j', async (_, asked, wait, times) => {
  vi.useFakeTimers();
  const question = vi.fn(async (about: string) => {
    if (about === 'outage') throw new Error('500');
    return about;
  });
  const { ask, take } = askAhead(question);

  for (const about of asked) void ask(about);
  await vi.advanceTimersByTimeAsync(wait);
  expect(await take('nonce')).toBe('nonce');
  expect(question).toHaveBeenCalledTimes(times);

  await take('nonce'); // an answer serves once
  expect(question).toHaveBeenCalledTimes(times + 1);
});
