import { shorten } from '../helpers/shorten.ts';

/** Strict, because `BigInt` reads '', false and [] as 0, and a minimum of 0 lets everybody in. */
export function toWholeNumber(value: unknown): bigint {
  const text = typeof value === 'number' ? BigInt(value).toString() : value;
  if (typeof text !== 'string' || !/^(\d{1,78}|0x[\da-f]{1,64})$/i.test(text)) {
    throw new Error(`This is no whole number: ${shorten(value)}`);
  }
  return BigInt(text);
}

/** The exact total, as decimal text. */
export const sumBN = (numbers: readonly unknown[]): string =>
  numbers.reduce<bigint>((total, number) => total + toWholeNumber(number), 0n).toString();
