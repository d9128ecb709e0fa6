import { expect, it, onTestFinished, vi } from 'vitest';
import { startTestChains, walletsOn } from '../../../../../test/chain.ts';
import { ZerlinHttpClient } from '../../../libs/http-client.ts';
import type { Services } from '../../service.ts';
import { GasStationService } from './gas-station-service.ts';

interface World {
  /** What the station replies. */
  reply?: unknown;
  /** What the node asks for, in wei. By default it is out of reach. */
  nodePrice?: string;
  configured?: number;
  http?: Pick<ZerlinHttpClient, 'fetch'>;
}

const station = (
  gasStationURL: string | undefined,
  { reply, nodePrice, configured = 10_000_000_000, http = { fetch: async () => reply } }: World,
): GasStationService =>
  new GasStationService({
    configuration: { zerlinConfiguration: { gasStationURL, transactionOptions: { gasPrice: configured } } },
    chain: { web3: { getGasPrice: () => (nodePrice ? Promise.resolve(nodePrice) : Promise.reject(new Error())) } },
    http,
  } as unknown as Services<'chain' | 'configuration' | 'http'>);

it.each([
  [{ standard: 10 }, '12000000000'],
  [{ standard: 1.5 }, '1800000000'],
  [{ standard: '7.123456789' }, '8548148146'],
  [{ standard: '7.12345678999' }, '8548148146'],
  [{ standard: 1e-7 }, 10_000_000_000],
  [{}, 10_000_000_000],
])('The station says %o gwei: a transaction offers %s wei', async (reply, price) => {
  vi.spyOn(console, 'error').mockReturnValue();

  expect(await station('http://gas.example', { reply }).fetchGas()).toBe(price);
});

it('Without a station a transaction offers the configured price', async () => {
  expect(await station(undefined, { reply: { standard: 1 }, nodePrice: '30' }).fetchGas()).toBe(10_000_000_000);
});

it.each([
  ['30000000000', 10_000_000_000, '36000000000'],
  ['1000000000', 10_000_000_000, 10_000_000_000],
  ['1000000000', -1, '1200000000'],
  [undefined, -1, -1],
])(
  'The station is closed, the node asks for %s wei, and %i are configured: a transaction offers %s',
  async (...row) => {
    const [nodePrice, configured, price] = row;
    vi.spyOn(console, 'error').mockReturnValue();

    expect(await station('http://gas.example', { nodePrice, configured }).fetchGas()).toBe(price);
  },
);

it.each([
  [9_000, '12000000000'],
  [11_000, 10_000_000_000],
])('The station answers after %i ms: a transaction offers %s', async (ms, price) => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers();
  const reply = new Promise((resolve) => setTimeout(resolve, ms, { standard: 10 }));
  const offered = station('http://gas.example', { reply }).fetchGas();
  await vi.advanceTimersByTimeAsync(ms);
  vi.useRealTimers();
  expect(await offered).toBe(price);
});

it('The request to a silent station ends when a transaction no longer waits for it', async () => {
  onTestFinished(() => void vi.restoreAllMocks());
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers();
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const controller = new AbortController();
    setTimeout(() => controller.abort(), ms);
    return controller.signal;
  });
  const fetch = vi.spyOn(globalThis, 'fetch').mockReturnValue(new Promise(() => undefined));
  const offered = station('http://gas.example', { http: new ZerlinHttpClient() }).fetchGas();
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();

  expect(await offered).toBe(10_000_000_000);
  expect(fetch.mock.lastCall![1]!.signal!.aborted).toBe(true);
});

it('A chain that wants 30 gwei carries out a transaction while its gas station is closed', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const polygon = await (await startTestChains()).of('polygon');
  const httpFetch = () => Promise.reject(new Error('Forbidden'));
  const wallets = await walletsOn(polygon, { gasStation: 'http://gas.example', httpFetch });

  expect(await wallets.fromRandomMnemonic().methods.approveStore()).toMatchObject({ receipt: { status: true } });
});
