import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js';
import { fromBase64 } from '../../core/helpers/from-base64';

// Brands' landing pages read it. A page that came over plain HTTP has no such cipher.
const encryptAlgorithm = { name: 'RSA-OAEP', hash: 'SHA-512' };

/** Encrypts a text so that only the owner of the key reads it; each time with another result. */
export async function encryptForLandingPage(text: string, publicKey: string): Promise<string> {
  const key = await crypto.subtle.importKey('spki', fromBase64(publicKey), encryptAlgorithm, false, ['encrypt']);
  return bytesToHex(new Uint8Array(await crypto.subtle.encrypt(encryptAlgorithm, key, utf8ToBytes(text).slice())));
}

/** What the landing page does with it. */
export async function decryptOnLandingPage(encrypted: string, privateKey: string): Promise<string> {
  const key = await crypto.subtle.importKey('pkcs8', fromBase64(privateKey), encryptAlgorithm, false, ['decrypt']);
  const text = await crypto.subtle.decrypt(encryptAlgorithm, key, hexToBytes(encrypted).slice());
  return new TextDecoder('utf-8', { fatal: true }).decode(text);
}
