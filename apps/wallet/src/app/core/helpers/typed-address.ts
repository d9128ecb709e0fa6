import { addressPattern, checksumAddress } from './checksum-address';

/**
 * The address that somebody typed or pasted. Undefined if it is none. Mixed letter case is a checksum (EIP-55), so a
 * typing error in it counts as no address.
 */
export function parseTypedAddress(text: string): string | undefined {
  const digits = text.trim().replace(/^0x/i, '');
  const address = `0x${digits.toLowerCase()}`;
  if (!addressPattern.test(address)) return undefined;
  if ([digits.toLowerCase(), digits.toUpperCase()].includes(digits)) return address;
  const checksummed = checksumAddress(address);
  return checksummed === `0x${digits}` ? checksummed : undefined;
}
