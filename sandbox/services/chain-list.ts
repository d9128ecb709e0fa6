import { Service } from '../server.ts';

const chains = [
  { chainId: 137, name: 'Polygon', node: 'node-polygon' },
  { chainId: 1337, name: 'Maker Testnet', node: 'node-zerlintestnet' },
  { chainId: 80001, name: 'Mumbai', node: 'node-mumbai' },
];

/** The public registry of chain ids. As in the real one, some nodes want a key. */
export const chainList = (addressOf: (service: string) => string): Service =>
  new Service().on('GET', '/chains.json', () =>
    chains.map(({ chainId, name, node }) => ({
      chainId,
      name,
      rpc: ['https://nodes.localhost/${API_KEY}', 'wss://nodes.localhost', addressOf(node)],
      nativeCurrency: { name: 'Coin', symbol: 'COIN', decimals: 18 },
      explorers: [{ name: 'explorer', url: `https://explorer.localhost/${chainId}`, standard: 'EIP3091' }],
    })),
  );
