import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js';
import { fromBase64 } from '../../core/helpers/from-base64';

// The algorithm that brands' landing pages expect. WebCrypto is not available on a page served over plain HTTP.
const encryptAlgorithm = { name: 'RSA-OAEP', hash: 'SHA-512' };

/** Encrypts a text for an RSA public key, and returns it as hex. */
export async function encryptForLandingPage(text: string, publicKey: string): Promise<string> {
  const key = await crypto.subtle.importKey('spki', fromBase64(publicKey), encryptAlgorithm, false, ['encrypt']);
  return bytesToHex(new Uint8Array(await crypto.subtle.encrypt(encryptAlgorithm, key, utf8ToBytes(text).slice())));
}

/** The landing page's side: decrypts the result of `encryptForLandingPage`. */
export async function decryptOnLandingPage(encrypted: string, privateKey: string): Promise<string> {
  const key = await crypto.subtle.importKey('pkcs8', fromBase64(privateKey), encryptAlgorithm, false, ['decrypt']);
  const text = await crypto.subtle.decrypt(encryptAlgorithm, key, hexToBytes(encrypted).slice());
  return new TextDecoder('utf-8', { fatal: true }).decode(text);
}
