import { cbc } from '@noble/ciphers/aes.js';
import { md5 } from '@noble/hashes/legacy.js';
import { concatBytes, randomBytes, utf8ToBytes } from '@noble/hashes/utils.js';
import { fromBase64 } from './from-base64.ts';

// OpenSSL's salted passphrase format, which issuers' links and users' backups use.
const mark = utf8ToBytes('Salted__');

/** AES-256-CBC with a random salt. */
export function encryptWithPassphrase(text: string, passphrase: string): string {
  const salt = randomBytes(8);
  const encrypted = cipher(passphrase, salt).encrypt(utf8ToBytes(text));
  return btoa(String.fromCharCode(...mark, ...salt, ...encrypted));
}

/** Throws when the text is not in the format or was encrypted under another passphrase. */
export function decryptWithPassphrase(encrypted: string, passphrase: string): string {
  const bytes = fromBase64(encrypted);
  if (!mark.every((byte, index) => bytes[index] === byte)) throw new Error('This is no encrypted text');
  const text = cipher(passphrase, bytes.slice(8, 16)).decrypt(bytes.slice(16));
  return new TextDecoder('utf-8', { fatal: true }).decode(text);
}

/** Derives key and IV like OpenSSL's EVP_BytesToKey with MD5. */
function cipher(passphrase: string, salt: Uint8Array) {
  const seed = concatBytes(utf8ToBytes(passphrase), salt);
  const first = md5(seed);
  const second = md5(concatBytes(first, seed));
  const third = md5(concatBytes(second, seed));
  return cbc(concatBytes(first, second), third);
}
