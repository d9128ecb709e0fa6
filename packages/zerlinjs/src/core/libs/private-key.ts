export const isPrivateKeyValid = (privateKey: string): boolean =>
  privateKey.length === 66 && privateKey.startsWith('0x');

/** Must match other clients: an all-digit passphrase is read as one number, any other by its character codes. */
export function passphraseToPrivateKey(passphrase: string): string {
  const digits = /^[0-9]+$/.test(passphrase)
    ? BigInt(passphrase).toString(16) // a double would lose the last of 20 digits
    : Array.from({ length: passphrase.length }, (_, position) => hex(passphrase.charCodeAt(position))).join('');
  return `0x${digits.padStart(64, '0')}`;
}

const hex = (code: number): string => code.toString(16).padStart(2, '0');
