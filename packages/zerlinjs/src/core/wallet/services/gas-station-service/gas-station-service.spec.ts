import { expect, it, vi } from 'vitest';
import type { Services } from '../../service.ts';
import { GasStationService } from './gas-station-service.ts';

const station = (gasStationURL: string | undefined, reply: unknown) =>
  new GasStationService({
    configuration: { zerlinConfiguration: { gasStationURL, transactionOptions: { gasPrice: 10_000_000_000 } } },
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
