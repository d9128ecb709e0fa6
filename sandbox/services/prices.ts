import { Service } from '../server.ts';

/** In the order of the list. As in the real one, several coins share a symbol. */
const coins = [
  { id: 'ethereum', symbol: 'eth', name: 'Ethereum', usd: 2000 },
  { id: 'matic-network', symbol: 'matic', name: 'Polygon', usd: 0.5 },
  { id: 'matic-plenty-bridge', symbol: 'matic', name: 'Matic (Plenty Bridge)', usd: 77 },
  { id: 'poa-network', symbol: 'poa', name: 'POA Network', usd: 0.04 },
  { id: 'wrapped-old-ether', symbol: 'eth', name: 'Wrapped Old Ether', usd: 99 },
];

/** The public list of coins and their prices in dollars. A currency or coin that it doesn't know is missing. */
export const priceServer = (): Service =>
  new Service()
    .on('GET', '/api/v3/coins/list', () => coins.map(({ id, symbol, name }) => ({ id, symbol, name })))
    .on('GET', '/api/v3/simple/price', ({ query }) => {
      const ids = query.get('ids')?.split(',');
      const currencies = query.get('vs_currencies')?.split(',');
      const known = coins.filter(({ id }) => ids?.includes(id));
      return Object.fromEntries(known.map(({ id, usd }) => [id, currencies?.includes('usd') ? { usd } : {}]));
    });
