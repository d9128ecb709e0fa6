import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { fetchGasStation } from './index.ts';

describe('The gas station of a chain', () => {
  const fetch = vi.fn<(url: string) => Promise<Response>>();

  beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal('fetch', fetch);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    fetch.mockReset();
  });

  it('gives the prices in gwei, also where the station counts in tenths', async () => {
    fetch.mockResolvedValue(Response.json({ blockNum: 7, safeLow: 12.3, average: 200, fast: 300, fastest: 305 }));

    expect(await fetchGasStation(1)).toEqual({ blockNumber: 7, safeLow: 1.23, standard: 20, fast: 30, fastest: 30.5 });
    expect(fetch.mock.calls[0]![0]).toMatch(/\/api\/ethgasAPI\.json\?$/);
  });

  it('takes the chain as number or text, and knows when it has no station', async () => {
    fetch.mockImplementation(() => Promise.resolve(Response.json({ fastest: 40 })));

    expect(await fetchGasStation(137)).toEqual({ fastest: 40 });
    expect(await fetchGasStation('137')).toEqual({ fastest: 40 });
    expect(fetch.mock.calls[0]![0]).toBe(fetch.mock.calls[1]![0]);

    await expect(fetchGasStation(5)).rejects.toThrow('this chain is not handle 5');
    await expect(fetchGasStation('constructor')).rejects.toThrow('this chain is not handle constructor');
    expect(fetch).toHaveBeenCalledTimes(2);
  });

  it('is retried three times before it fails', async () => {
    let asked = 0;
    fetch.mockImplementation(() =>
      Promise.resolve(++asked === 4 ? Response.json({ fastest: 40 }) : new Response('', { status: 503 })),
    );
    const prices = fetchGasStation(77);
    await vi.runAllTimersAsync();
    expect(await prices).toEqual({ fastest: 40 });

    const failure = expect(fetchGasStation(77)).rejects.toThrow('503');
    await vi.runAllTimersAsync();
    await failure;
    expect(asked).toBe(8);
  });
});
