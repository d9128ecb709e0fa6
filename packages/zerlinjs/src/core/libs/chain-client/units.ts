import { parseGwei } from 'viem';

/** Wei as decimal text; exact, so an amount with more than nine decimals is refused. */
export function gweiToWei(amount: number | string): string {
  const text = String(amount);
  if (!/^\d+(\.\d{1,9})?$/.test(text)) throw new Error(`This is no amount of gwei: ${text}`);
  return parseGwei(text).toString();
}
