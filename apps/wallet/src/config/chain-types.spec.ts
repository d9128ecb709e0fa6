import { expect, it } from 'vitest';
import { getChainTypeFromNetwork, getNetworkOfType } from './chain-types';

it.each([
  ['polygon', 'mainnet'],
  ['POLYGON', 'mainnet'],
  ['zerlintestnet', 'testnet'],
  ['elsewhere', null],
  ['', null],
  [137, null],
])('the chain type of %s is %s', (network, chainType) => {
  expect(getChainTypeFromNetwork(network)).toBe(chainType);
});

it.each([
  ['testnet', 'testnet'],
  ['mainnet', 'mainnet'],
  ['toString', null],
])('the wallet works for %s on %s', (chainType, network) => {
  expect(getNetworkOfType(chainType)).toBe(network);
});
