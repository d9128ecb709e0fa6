import { beforeEach, expect, it, vi } from 'vitest';
import { minMaxMessage, veryVerySmallAmout } from './amount-texts.ts';
import { sumBN } from './whole-number.ts';

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

it.each([
  ['0', 18, '0'],
  ['99999999999999', 18, 'a very little bit of'],
  ['100000000000000', 18, '0'], // a ten-thousandth of a token
  ['1234567', 6, '1.235'],
  ['1500000000000000000000', '18', '1,500'],
  ['1234', 0, '1,234'],
])('%s with %s decimals is shown as %s', (amount, decimals, text) => {
  expect(veryVerySmallAmout(amount, decimals)).toBe(text);
});

it.each([-1, 'many', 1e9])('%s is no number of decimals', (decimals) => {
  expect(() => veryVerySmallAmout('1', decimals)).toThrow('decimals is required');
});

it('tells what the caller has and needs, also without a symbol', () => {
  const amounts = { decimals: 18, balance: '0', amountRequired: '1000000000000000000' };
  expect(minMaxMessage({ ...amounts, symbol: 'ABC' })).toBe('You have 0 ABC. You need 1 ABC');
  expect(minMaxMessage(amounts)).toBe('You have 0. You need 1');
});

it('adds exactly, and takes nothing for a number that is none', () => {
  expect(sumBN([])).toBe('0');
  expect(sumBN(['36893488147419103233', 1, '0x10'])).toBe('36893488147419103250');
  for (const wrong of ['', ' ', '1.5', '-1', 1.5, null, undefined, false, []]) {
    expect(() => sumBN(['1', wrong]), JSON.stringify(wrong)).toThrow();
  }
});
