import type { Hex } from 'viem';

/** Derives the private key from a certificate's passphrase. */
export function passphraseKey(passphrase: string): Hex {
  const digits = /^\d+$/.test(passphrase)
    ? BigInt(passphrase).toString(16)
    : passphrase.replaceAll(/[^]/g, (character) => character.charCodeAt(0).toString(16).padStart(2, '0'));
  return `0x${digits.padStart(64, '0')}`;
}
