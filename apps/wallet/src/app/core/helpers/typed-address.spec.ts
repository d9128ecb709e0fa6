import { expect, it } from 'vitest';
import { address } from '../../../../test/wallets';
import { parseTypedAddress } from './typed-address';

const digits = address.slice(2);
const lowerCase = address.toLowerCase();

it.each([
  ['as wallets show it', address, address],
  ['without prefix', digits, address],
  ['in one letter case', `0X${digits.toUpperCase()}`, lowerCase],
  ['with blanks around it', ` ${lowerCase}\n`, lowerCase],
  ['with two letters swapped', address.replace('A5', '5A'), undefined],
  ['with a wrong letter case', address.replace('A', 'a'), undefined],
  ['too short', lowerCase.slice(0, -1), undefined],
  ['too long', `${lowerCase}0`, undefined],
  ['with another character', lowerCase.replace('a', 'g'), undefined],
  ['nothing', '', undefined],
])('an address %s', (_, typed, expected) => {
  expect(parseTypedAddress(typed)).toBe(expected);
});
