import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { beforeEach, expect, it, vi } from 'vitest';
import { createContainer } from '../container.ts';
import { shorten } from '../helpers/shorten.ts';
import type { Strategy } from '../models/index.ts';

// Anybody can open a room, and what a server keeps for each visitor could fill its memory.

setFlagsFromString('--expose-gc');
const collectGarbage = runInNewContext('gc') as () => void;

const addressOf = (visitor: number): string => `0x${visitor.toString(16).padStart(40, '0')}`;
const guests = Array.from({ length: 20_000 }, (_, visitor) => addressOf(visitor));
const text = 'é—'.repeat(500_000);

const { fetchRoom, rights } = createContainer();
const ask = async (visitor: number) => rights.canJoinRoom({ roomId: 'large', address: addressOf(visitor) });
const describeRoom = (check: Partial<Strategy>): string => {
  const strategies = [[{ name: 'is-exact-address', params: { addresses: guests }, ...check }]];
  return JSON.stringify({ strategies, endpoint: '', notificationEndpoint: '' });
};

/** The bytes that the results for fifty visitors take. */
async function memoryOf(task: (visitor: number) => unknown): Promise<number> {
  const results: unknown[] = [await task(0)];
  collectGarbage();
  const before = process.memoryUsage().heapUsed;
  for (let visitor = 1; visitor <= 50; visitor++) results.push(await task(visitor));
  collectGarbage();
  return process.memoryUsage().heapUsed - before;
}
const little = 5_000_000; // fifty copies take 100 MB

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

it.each<[string, Partial<Strategy>]>([
  ['A list of 20,000 guests', {}],
  ['A long text beside a check', { story: text }],
  ['A long text among the guests', { params: { addresses: [...guests, text] } }],
  ['Many records', { params: { addresses: guests, records: guests.map((guest) => ({ guest })) } }],
  ['A name that records have anyway', JSON.parse(`{"__proto__":{"a":"${text}"},"constructor":{"b":1},"valueOf":0}`)],
])('%s costs a server nothing for each visitor', async (_, check) => {
  fetchRoom.addToCache('large', JSON.parse(describeRoom(check)));
  expect(await ask(0)).toMatchObject({ isAuthorized: true });

  const write = vi.spyOn(JSON, 'stringify');
  await ask(1);
  const written = write.mock.results.map(({ value }) => (value as string).length);
  write.mockRestore();
  expect(Math.max(...written)).toBeLessThan(1000);
  expect(await memoryOf(ask)).toBeLessThan(little);
});

it('A cache of the app that parses the description for each visitor doesn’t fill the memory either', async () => {
  const description = describeRoom({ story: text });
  const { fetchRoom: rooms, rights } = createContainer();
  await rooms.setCacheMethods({ get: () => JSON.parse(description), set: () => undefined });

  const enter = (visitor: number) => rights.canJoinRoom({ roomId: 'large', address: addressOf(visitor) });
  expect(await memoryOf(enter)).toBeLessThan(little);
});

it('The beginning of a long text keeps nothing of the rest in memory', async () => {
  expect(await memoryOf((number) => shorten(`${number}${text}`))).toBeLessThan(little);
  expect(shorten(text)).toMatch(/^(é—)+$/);
});
