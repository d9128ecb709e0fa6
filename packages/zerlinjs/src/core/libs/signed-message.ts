import { secp256k1 } from '@noble/curves/secp256k1';
import { hashMessage, isHex, type SignableMessage } from 'viem';
import { publicKeyToAddress } from 'viem/accounts';

/** A "0x" hex string is signed as bytes, not as text, because that is what the contracts verify. */
export const signable = (data: string): SignableMessage => (isHex(data) ? { raw: data } : data);

/** The address that signed the message. Synchronous, unlike viem's `recoverMessageAddress`. */
export function recoverSigner(data: string, signature: string): string {
  const [, compact, recovery] = /^0x([0-9a-f]{128})([0-9a-f]{2})$/i.exec(signature) ?? [];
  if (!compact) throw new Error('This is no signature of a message');

  const version = parseInt(recovery!, 16);
  const publicKey = secp256k1.Signature.fromCompact(compact)
    .addRecoveryBit(version < 27 ? version : version - 27)
    .recoverPublicKey(hashMessage(signable(data)).slice(2))
    .toHex(false);
  return publicKeyToAddress(`0x${publicKey}`);
}
