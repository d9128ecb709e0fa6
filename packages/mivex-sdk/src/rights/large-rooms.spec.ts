/*
 * Measures what one visitor costs a server when a room's description is very large: the heap that
 * stays in use, and the length of the strings that are written, lowercased, looked up or sent. The
 * two tables of cases put a description under the id `large` into the `fetchRoom` of one shared
 * container, from which `rights` then answers. Visitor 0 asks first, so that work done once per
 * description is over before the measuring of later visitors starts.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createContainer } from '../container.ts';
import { shorten } from '../helpers/shorten.ts';
import type { Strategy } from '../models/index.ts';

// Anybody can open a room, and what a server keeps for each visitor could fill its memory.

setFlagsFromString('--expose-gc');
/**
 * V8 adds `gc` to contexts that are created after the flag is set, so it is taken from a new
 * context and not from the running one.
 */
const collectGarbage = runInNewContext('gc') as () => void;

const addressOf = (visitor: number): string => `0x${visitor.toString(16).padStart(40, '0')}`;
/**
 * Visitors 0 to 19,999 are on the list, so all visitors that the tests send, 0 to 50, are guests.
 */
const guests = Array.from({ length: 20_000 }, (_, visitor) => addressOf(visitor));
/**
 * A million characters. The dash lies outside Latin-1, so V8 keeps two bytes for each of them, 2
 * MB in all.
 */
const text = 'é—'.repeat(500_000);

const { fetchRoom, rights } = createContainer();
const ask = async (visitor: number) => rights.canJoinRoom({ roomId: 'large', address: addressOf(visitor) });
/**
 * `check` is spread last, so a case can replace the name or the params. The result is text, so
 * that each parse gives new objects.
 */
const describeRoom = (check: Partial<Strategy>): string => {
  const strategies = [[{ name: 'is-exact-address', params: { addresses: guests }, ...check }]];
  return JSON.stringify({ strategies, endpoint: '', notificationEndpoint: '' });
};

/** The bytes that the results for fifty visitors take. */
async function memoryOf(task: (visitor: number) => unknown): Promise<number> {
  // The first result comes before the baseline, which thus includes whatever is kept once. The
  // array holds on to every result, so the second collection can't free what they refer to.
  const results: unknown[] = [await task(0)];
  collectGarbage();
  const before = process.memoryUsage().heapUsed;
  for (let visitor = 1; visitor <= 50; visitor++) results.push(await task(visitor));
  collectGarbage();
  return process.memoryUsage().heapUsed - before;
}
const little = 5_000_000; // fifty copies take 100 MB

// Set again before each test, because `restoreAllMocks` below undoes this spy too.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

// The last case is parsed from text because `__proto__` in an object literal would set the
// prototype, while `JSON.parse` makes it an ordinary member.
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
  // The spy records every result, so it has to go before the memory is measured.
  write.mockRestore();
  expect(Math.max(...written)).toBeLessThan(1000);
  expect(await memoryOf(ask)).toBeLessThan(little);
});

describe('A long text is not read again for each visitor', () => {
  const token = { address: addressOf(1), chainId: 'https://node.example' };
  // Holds the params of several kinds of check at once; each case below replaces one part with the
  // long text.
  const tokens = { tokens: [token], name: 'Certificate', symbol: 'CERT', issuer: addressOf(2), minBalance: '1' };

  it.each<[string, string, object, object?]>([
    ['the URL of a node', 'erc-20-balance-of', { tokens: [{ ...token, chainId: `https://${text}` }] }],
    ['a token’s address', 'erc-20-balance-of', { tokens: [{ ...token, address: text }] }],
    ['a token’s address', 'erc-721-balance-of', { tokens: [{ ...token, address: text }] }],
    ['the address of an NFT', 'erc-721-owner-of', { ...token, tokenId: '1', address: text }],
    ['the id of an NFT', 'erc-721-owner-of', { ...token, tokenId: [text] }],
    ['an issuer', 'erc-721-balance-of-issued-by', { issuer: text }],
    ['a minimum', 'erc-721-balance-of-issued-by', { minBalance: [text] }],
    ['a guest before what is none', 'is-exact-address', { addresses: [text, 7] }],
    ['the id of a section', 'is-exact-address', { addresses: [] }, [{ id: text }]],
    ['the id of a section with a broken rule', 'is-exact-address', {}, [{ id: text, readStrategies: [] }]],
  ])('as %s (%s)', async (_, name, params, sections) => {
    // Plays the node: it repeats the id of the request, as JSON-RPC demands, and answers with a
    // 32-byte word of value 1.
    const answer = async (_url: unknown, { body }: { body: string }) =>
      Response.json({
        jsonrpc: '2.0',
        id: JSON.parse(body).id,
        result: `0x${'1'.padStart(64, '0')}`,
      });
    const request = vi.fn(answer);
    vi.stubGlobal('fetch', request);
    const room = { ...JSON.parse(describeRoom({ name, params: { ...tokens, ...params } })), sections };
    fetchRoom.addToCache('large', room);
    // Turns a refusal into its message, so that the length of an error is measured like the rest.
    const enter = (visitor: number) =>
      ask(visitor).then(
        () => '',
        (error) => String(error.message ?? error),
      );
    await enter(0);
    const write = vi.spyOn(JSON, 'stringify');
    const lowerCase = vi.spyOn(String.prototype, 'toLowerCase');
    const lookUp = vi.spyOn(Map.prototype, 'has');

    const failure = await enter(1);

    const written = write.mock.results.map(({ value }) => value as string);
    // The records are copied before the spies are removed, and `expect` runs only afterwards, with
    // the original functions.
    const read = [...lowerCase.mock.contexts, ...lookUp.mock.calls.flat(), ...request.mock.calls.flat()];
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
    // What is not a string counts as 0. `failure` is always a string, so the maximum has at least
    // one value.
    const lengths = [failure, ...written, ...read].map((each) => (typeof each === 'string' ? each.length : 0));
    expect(Math.max(...lengths)).toBeLessThan(3000);
  });
});

it('A cache of the app that parses the description for each visitor doesn’t fill the memory either', async () => {
  const description = describeRoom({ story: text });
  const { fetchRoom: rooms, rights } = createContainer();
  // Each `get` gives a new object, so nothing kept for one visitor can be found again by the
  // identity of the description.
  await rooms.setCacheMethods({ get: () => JSON.parse(description), set: () => undefined });

  const enter = (visitor: number) => rights.canJoinRoom({ roomId: 'large', address: addressOf(visitor) });
  expect(await memoryOf(enter)).toBeLessThan(little);
});

it('The beginning of a long text keeps nothing of the rest in memory', async () => {
  // V8 may keep a substring as a reference into the whole string. The number in front makes a
  // separate long text for each visitor, so fifty such references would show.
  expect(await memoryOf((number) => shorten(`${number}${text}`))).toBeLessThan(little);
  expect(shorten(text)).toMatch(/^(é—)+$/);
});
