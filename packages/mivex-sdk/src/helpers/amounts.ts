import { Big } from 'big.js';

const compact = new Intl.NumberFormat('en', {
  notation: 'compact',
  maximumSignificantDigits: 4,
  useGrouping: false,
});

/** Whole tokens out of an amount in the token's smallest unit, rounded to 20 decimal places. */
export const toWholeTokens = (amount: string | number, decimals: string | number): Big =>
  new Big(amount).times(`1e-${decimals}`).round(20);

/** An amount in the token's smallest unit, as whole tokens, and shortened for display. */
export function abbreviateTokenBN(amount: string | number, decimals: string | number) {
  const withoutDecimals = toWholeTokens(amount, decimals).toFixed();
  return { abbreviated: abbreviateStringNumber(withoutDecimals), withoutDecimals, withDecimals: amount };
}

/** "few" for almost nothing, "0.123", "12.35", "1.235m". */
export function abbreviateStringNumber(number: string): string {
  const value = new Big(number);
  if (number.split('.')[0] !== '0') return compact.format(value.round(3).toNumber()).toLowerCase();
  return value.gt(0) && value.lt(0.0001) ? 'few' : value.round(3).toFixed();
}
