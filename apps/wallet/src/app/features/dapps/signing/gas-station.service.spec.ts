import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GasStationService } from './gas-station.service';

/** What each station replies, and the price that each node names, in gwei. What is missing is silent. */
let replies: { polygon?: unknown; ethereum?: unknown; polygonNode?: number; ethereumNode?: number };

beforeEach(() => {
  replies = { ethereum: { fastest: 150 } }; // this station counts in tenths
  vi.useFakeTimers();
  vi.stubGlobal('fetch', async (url: string) => {
    const gwei = url.includes('node-polygon') ? replies.polygonNode : replies.ethereumNode;
    const price = gwei && { jsonrpc: '2.0', id: 1, result: `0x${(gwei * 1e9).toString(16)}` };
    const prices = url.includes('ethgasAPI') ? replies.ethereum : replies.polygon;
    const reply = url.includes('/node-') ? price : prices;
    return reply ? Response.json(reply) : new Promise(() => undefined);
  });
});
afterEach(() => void vi.useRealTimers());

const pricesOf = (chainId: number | string) => TestBed.inject(GasStationService).fetchGasStation(chainId);

it.each([137, '137'])('the prices of chain %j are its own', async (chainId) => {
  Object.assign(replies, { polygon: { fastest: 30.5 }, polygonNode: 40 });
  expect(await pricesOf(chainId)).toEqual({ fastest: 30.5 });
});

const unreadable = [{}, { fastest: '30' }, { fastest: null }, { fastest: -1 }, { fast: { maxFee: 30 } }];

it.each(unreadable)('the chain’s node stands in for the reply %j, with 20% more', async (polygon) => {
  Object.assign(replies, { polygon, polygonNode: 30.000000015 });
  const prices = pricesOf('137');
  await vi.advanceTimersByTimeAsync(1_000);
  expect((await prices).fastest).toBe(36.000000018);
});

it.each(unreadable)('chain 1’s prices stand in for the reply %j if the node is silent', async (polygon) => {
  replies.polygon = polygon;
  const prices = pricesOf(137);
  await vi.advanceTimersByTimeAsync(4_000);
  expect((await prices).fastest).toBe(15);
});

it('a station has a second more than the node, whose price counts then', async () => {
  replies.polygonNode = 30;
  const prices = pricesOf(137);
  await vi.advanceTimersByTimeAsync(1_000);
  expect((await prices).fastest).toBe(36);
});

it('chain 1’s prices stand in for a chain without station and node', async () => {
  expect((await pricesOf(5)).fastest).toBe(15);

  replies = { ethereum: { average: 100 }, ethereumNode: 10 };
  const prices = pricesOf(5);
  await vi.advanceTimersByTimeAsync(1_000);
  expect((await prices).fastest).toBe(12);
});

it('without any price it fails, after 8 s at most', async () => {
  replies = {};
  const silence = expect(pricesOf(137)).rejects.toThrow();
  await vi.advanceTimersByTimeAsync(8_000);
  await silence;
});
