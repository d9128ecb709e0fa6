import { expect, it } from 'vitest';
import { address, otherAddress } from '../../../../test/wallets';
import { checksumAddress } from './checksum-address';

it.each([
  [address.toLowerCase(), address],
  [`0x${otherAddress.slice(2).toUpperCase()}`, otherAddress],
  ['no address', 'no address'],
])('%s is written %s', (given, expected) => {
  expect(checksumAddress(given)).toBe(expected);
});
