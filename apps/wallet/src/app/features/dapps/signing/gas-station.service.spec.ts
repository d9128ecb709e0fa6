import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GasStationService } from './gas-station.service';

/** What each chain's station replies; without a reply it is silent. */
let replies: { polygon?: unknown; ethereum?: unknown };

beforeEach(() => {
  replies = { ethereum: { fastest: 150 } }; // this station counts in tenths
  vi.useFakeTimers();
  vi.stubGlobal('fetch', (url: string) => {
    const reply = url.includes('ethgasAPI') ? replies.ethereum : replies.polygon;
    return reply ? Promise.resolve(Response.json(reply)) : new Promise(() => undefined);
  });
});
afterEach(() => void vi.useRealTimers());

const pricesOf = (chainId: number | string) => TestBed.inject(GasStationService).fetchGasStation(chainId);

it.each([137, '137'])('the prices of chain %j are its own', async (chainId) => {
  replies.polygon = { fastest: 30.5 };
  expect(await pricesOf(chainId)).toEqual({ fastest: 30.5 });
});

it.each([{}, { fastest: '30' }, { fastest: null }, { fastest: -1 }])(
  'chain 1’s prices stand in for the reply %j',
  async (reply) => {
    replies.polygon = reply;
    expect((await pricesOf(137)).fastest).toBe(15);
  },
);

it('chain 1’s prices stand in for a chain without a station, and for a silent one after 4 s', async () => {
  expect((await pricesOf(5)).fastest).toBe(15);

  const prices = pricesOf(137);
  await vi.advanceTimersByTimeAsync(4_000);
  expect((await prices).fastest).toBe(15);
});

it('without any price it fails, after 8 s at most', async () => {
  replies.ethereum = { average: 100 };
  await expect(pricesOf(5)).rejects.toThrow('no price');

  replies = {};
  const silence = expect(pricesOf(137)).rejects.toThrow('no answer');
  await vi.advanceTimersByTimeAsync(8_000);
  await silence;
});
