import { sha256, sha384, sha512 } from '@noble/hashes/sha2.js';
import { keccak_256 } from '@noble/hashes/sha3.js';
import { bytesToHex } from '@noble/hashes/utils.js';

const shaOfLength = { 256: sha256, 384: sha384, 512: sha512 };

const encoder = new TextEncoder();
/** Reused buffer: an imprint hashes thousands of short texts, and allocating costs as much as hashing. */
const shortText = new Uint8Array(1024);

/** The result may share the buffer, so it is valid only until the next call. */
function utf8(text: string): Uint8Array {
  if (text.length * 3 > shortText.length) return encoder.encode(text);
  return shortText.subarray(0, encoder.encodeInto(text, shortText).written);
}

/** SHA-2 of the text's UTF-8 bytes, in hexadecimal digits. */
export function sha(bits: keyof typeof shaOfLength, message: string): string {
  return bytesToHex(shaOfLength[bits](utf8(message)));
}

/** Keccak-256 as the chain uses it, of bytes or of a text's UTF-8 bytes: "0x" and 64 hexadecimal digits. */
export function keccak256(input: Uint8Array | string): string {
  return `0x${bytesToHex(keccak_256(typeof input === 'string' ? utf8(input) : input))}`;
}
