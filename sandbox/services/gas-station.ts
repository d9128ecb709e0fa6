import { Service } from '../server.ts';

const gwei = { safeLow: 8, standard: 10, fast: 12, fastest: 15 };

const polygon = {
  safeLow: { maxPriorityFee: 30.000000015, maxFee: 30.100000015 },
  standard: { maxPriorityFee: 31.234567890123457, maxFee: 31.334567890123457 },
  fast: { maxPriorityFee: 33.3, maxFee: 33.4 },
  estimatedBaseFee: 0.1,
  blockTime: 2,
  blockNumber: 1,
};

const page = (status: number) => (): Response => new Response('<!doctype html>', { status });

/** Gas prices in gwei. The maker's stations have one form, Polygon's another, and the public ones of old are closed. */
export const gasStation = (): Service =>
  new Service()
    .on('GET', '/gasStation/:network', () => gwei)
    .on('GET', '/v2', () => polygon)
    .on('GET', '/V1', page(404))
    .on('GET', '/api/ethgasAPI.json', page(403));
