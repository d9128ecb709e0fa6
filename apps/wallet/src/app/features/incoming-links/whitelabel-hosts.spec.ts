import { expect, it } from 'vitest';
import { getChainFromWhitelabelHostname } from './whitelabel-hosts';

it.each([
  ['Polygon.localhost', 'polygon'],
  ['test.localhost', 'testnet'],
  ['polygon.localhost.', null],
  ['www.polygon.localhost', null],
])('the links of %s belong to the network %s', (host, network) => {
  expect(getChainFromWhitelabelHostname(host)).toBe(network);
});
