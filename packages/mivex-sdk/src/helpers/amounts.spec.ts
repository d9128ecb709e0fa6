import { describe, expect, it } from 'vitest';
import { abbreviateStringNumber, abbreviateTokenBN } from './amounts.ts';

describe('Amounts of tokens', () => {
  it.each([
    ['0', '0'],
    ['0.00005', 'few'],
    ['0.12345', '0.123'],
    ['12.5', '12.5'],
    ['1234567', '1.235m'],
    ['4000000000', '4b'],
  ])('%s is shown as %s', (number, text) => {
    expect(abbreviateStringNumber(number)).toBe(text);
  });

  it('are exact where a float is not', () => {
    expect(abbreviateTokenBN('1000000000000000000000000001', 18).withoutDecimals).toBe('1000000000.000000000000000001');
  });
});
