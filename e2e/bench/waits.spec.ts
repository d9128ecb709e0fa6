import { expect, test } from 'vitest';
import { longestRow } from './waits.ts';

test.for<[string, [url: string, sentAt: number, answeredAt: number][], string]>([
  [
    'one after the other',
    [
      ['a', 0, 2],
      ['b', 2, 4],
      ['c', 5, 7],
    ],
    'abc',
  ],
  [
    'side by side',
    [
      ['a', 0, 2],
      ['b', 1, 3],
    ],
    'b',
  ],
  [
    'beside a slow one',
    [
      ['slow', 0, 9],
      ['a', 0, 2],
      ['b', 3, 5],
    ],
    'ab',
  ],
  [
    'in any order',
    [
      ['c', 6, 8],
      ['a', 0, 2],
      ['poll', 1, 7],
      ['b', 3, 5],
    ],
    'abc',
  ],
  ['none', [], ''],
])('The longest row of requests: %s', ([, requests, row]) => {
  const waits = requests.map(([url, sentAt, answeredAt]) => ({ url, sentAt, answeredAt }));
  expect(
    longestRow(waits)
      .map(({ url }) => url)
      .join(''),
  ).toBe(row);
});
