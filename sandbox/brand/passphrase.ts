import type { Hex } from 'viem';

/** Derives the private key from a certificate's passphrase. */
export function passphraseKey(passphrase: string): Hex {
  const digits = /^\d+$/.test(passphrase)
    ? BigInt(passphrase).toString(16)
    : Buffer.from(passphrase, 'latin1').toString('hex');
  return `0x${digits.padStart(64, '0')}`;
}
