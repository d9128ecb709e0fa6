import { keccak_256 } from '@noble/hashes/sha3.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { addressPattern } from '@zerlin/zerlinjs/addresses';

export { addressPattern };

/** An address in the letter case of EIP-55, as the SDK writes it. A text that is no address is returned unchanged. */
export function checksumAddress(address: string): string {
  if (!addressPattern.test(address)) return address;
  const digits = address.slice(2).toLowerCase();
  const hash = bytesToHex(keccak_256(utf8ToBytes(digits)));
  return `0x${digits.replace(/[a-f]/g, (letter, at: number) => (hash[at]! >= '8' ? letter.toUpperCase() : letter))}`;
}
