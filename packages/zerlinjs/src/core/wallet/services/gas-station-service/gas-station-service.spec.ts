import { expect, it, vi } from 'vitest';
import type { Services } from '../../service.ts';
import { GasStationService } from './gas-station-service.ts';

const station = (gasStationURL: string | undefined, reply: unknown, gasPrice = 10_000_000_000) =>
  new GasStationService({
    configuration: { zerlinConfiguration: { gasStationURL, transactionOptions: { gasPrice } } },
    http: { fetch: async () => reply },
  } as unknown as Services<'configuration' | 'http'>);

it.each([
  [{ standard: 10 }, '12000000000'],
  [{ standard: 1.5 }, '1800000000'],
  [{ standard: '7.123456789' }, '8548148146'],
  [{ standard: 1e-7 }, 10_000_000_000],
  [{ standard: '7.1234567891' }, 10_000_000_000],
  [{}, 10_000_000_000],
])('The station says %o gwei: a transaction offers %s wei', async (reply, price) => {
  vi.spyOn(console, 'error').mockReturnValue();

  expect(await station('http://gas.example', reply).fetchGas()).toBe(price);
});

it('Without a station a transaction offers the configured price', async () => {
  expect(await station(undefined, { standard: 1 }).fetchGas()).toBe(10_000_000_000);
});

it.each([
  [9000, 10_000_000_000, '12000000000'],
  [11_000, 10_000_000_000, 10_000_000_000],
  [29_000, -1, '12000000000'],
])(
  'The station answers after %i ms, and %i wei are configured: a transaction offers %s',
  async (ms, gasPrice, price) => {
    vi.spyOn(console, 'error').mockReturnValue();
    vi.useFakeTimers();
    const reply = new Promise((resolve) => setTimeout(resolve, ms, { standard: 10 }));
    const offered = station('http://gas.example', reply, gasPrice).fetchGas();
    await vi.advanceTimersByTimeAsync(ms);
    vi.useRealTimers();
    expect(await offered).toBe(price);
  },
);
