import { Service } from '../server.ts';

const gwei = { safeLow: 8, standard: 10, fast: 12, fastest: 15 };

/** Gas prices, one route per chain. In gwei, except for Ethereum (the first route): tenths of a gwei. */
export const gasStation = (): Service =>
  new Service()
    .on('GET', '/api/ethgasAPI.json', () => ({ blockNum: 1, safeLow: 80, average: 100, fast: 120, fastest: 150 }))
    .on('GET', '/gasStation/:network', () => gwei)
    .on('GET', '/V1', () => gwei)
    .on('GET', '/', () => gwei);
