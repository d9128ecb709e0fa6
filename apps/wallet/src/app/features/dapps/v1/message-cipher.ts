import { bytesToHex, concatBytes, hexToBytes } from '@noble/hashes/utils.js';

/** All members in hex without "0x". */
export interface EncryptedMessage {
  data: string;
  hmac: string;
  iv: string;
}

/** Encrypts with AES-256-CBC and signs with HMAC-SHA256. Both use the session's key, as 64 hexadecimal digits. */
export async function encrypt(message: unknown, key: string): Promise<EncryptedMessage> {
  const iv = crypto.getRandomValues(new Uint8Array(16));
  const text = new TextEncoder().encode(JSON.stringify(message));
  const data = new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-CBC', iv }, await aesKey(key), text));
  const hmac = await crypto.subtle.sign('HMAC', await hmacKey(key), concatBytes(data, iv));
  return { data: bytesToHex(data), hmac: bytesToHex(new Uint8Array(hmac)), iv: bytesToHex(iv) };
}

/** Rejects for a message that was not encrypted with this key. */
export async function decrypt(message: EncryptedMessage, key: string): Promise<unknown> {
  const [data, hmac, iv] = [message.data, message.hmac, message.iv].map(bytesOf) as [Bytes, Bytes, Bytes];
  if (!(await crypto.subtle.verify('HMAC', await hmacKey(key), hmac, concatBytes(data, iv)))) {
    throw new Error('The message has a wrong HMAC');
  }
  const text = await crypto.subtle.decrypt({ name: 'AES-CBC', iv }, await aesKey(key), data);
  return JSON.parse(new TextDecoder().decode(text));
}

type Bytes = Uint8Array<ArrayBuffer>;

const bytesOf = (hex: string): Bytes => new Uint8Array(hexToBytes(hex));

const aesKey = (key: string): Promise<CryptoKey> =>
  crypto.subtle.importKey('raw', bytesOf(key), 'AES-CBC', false, ['encrypt', 'decrypt']);

const hmacKey = (key: string): Promise<CryptoKey> =>
  crypto.subtle.importKey('raw', bytesOf(key), { name: 'HMAC', hash: 'SHA-256' }, false, ['sign', 'verify']);
