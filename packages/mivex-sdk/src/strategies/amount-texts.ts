import { Big } from 'big.js';
import { toWholeTokens } from '../helpers/amounts.ts';
import { required } from '../helpers/required.ts';

/** The most that an ERC-20 contract can give: it is a uint8. */
const mostDecimals = 255;

interface MinMax {
  symbol?: string;
  decimals?: string | number;
  /** Both amounts are in the token's smallest unit. */
  balance: string;
  amountRequired: string | number;
  name?: string;
  /** There may be more than `balance`. */
  isPart?: boolean;
}

/** "You have 1.1 ABC. You need 2 ABC" */
export function minMaxMessage({ symbol, decimals = 0, balance, amountRequired, isPart }: MinMax): string {
  const show = (amount: string | number): string =>
    [veryVerySmallAmout(amount, decimals), symbol].filter(Boolean).join(' ');
  return `You have ${isPart ? 'at least ' : ''}${show(balance)}. You need ${show(amountRequired)}`;
}

/** Display text of an amount in the token's smallest unit. */
export function veryVerySmallAmout(
  amount: string | number,
  decimals: string | number,
  decimalToDisplay: string | number = '4',
): string {
  const places = Number(decimals);
  required(places >= 0 && places <= mostDecimals, 'decimals is required');
  const tokens = toWholeTokens(amount, places);
  if (tokens.eq(0)) return '0';
  if (new Big(amount).lt(new Big(10).pow(places - Number(decimalToDisplay)))) return 'a very little bit of';
  return tokens.toNumber().toLocaleString('en', { maximumFractionDigits: 3 });
}
