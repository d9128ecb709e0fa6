import { expect, it, vi } from 'vitest';
import { environment } from '../../../../environments/environment';
import { getChainName, getCurrencySymbol, getExplorerOfChain, getProviderOfChain } from './chain-utils';

it.each([
  [1, 'Ethereum Mainnet', 'ETH'],
  [77, 'POA Network Sokol', 'SPOA'],
  [99, 'POA Network Core', 'POA'],
  [137, 'Polygon Mainnet', 'MATIC'],
  [80001, 'Mumbai', 'MATIC'],
  [424242, 'unknown chain (424242)', 'ETH'],
  [NaN, 'unknown chain (NaN)', 'ETH'],
])('chain %d is called %s and has the coin %s', (id, name, symbol) => {
  expect([getChainName(id), getCurrencySymbol(id)]).toEqual([name, symbol]);
});

it('a chain has the wallet’s node, else the offered one if that is on the chain', async () => {
  const fetch = vi.fn(async () => Response.json({ result: '0x5' }));
  vi.stubGlobal('fetch', fetch);
  const offered = { rpcUrl: 'https://node.example' };

  expect(await getProviderOfChain(1, offered)).toBe(environment.connectedApps.nodes[1]);
  expect(await getProviderOfChain(80001)).toBeNull();
  expect(fetch).not.toHaveBeenCalled();
  expect(await getProviderOfChain(5, offered)).toBe(offered.rpcUrl);
  expect(await getProviderOfChain(6, offered)).toBeNull();
  fetch.mockRejectedValue(new TypeError('offline'));
  await expect(getProviderOfChain(5, offered)).rejects.toThrow('offline');

  expect(await getExplorerOfChain(99)).toBe(environment.connectedApps.explorers[99]);
  expect(await getExplorerOfChain(5)).toBeNull();
});
