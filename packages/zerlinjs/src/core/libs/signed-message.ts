import { secp256k1 } from '@noble/curves/secp256k1';
import { hashMessage, isHex, type SignableMessage } from 'viem';
import { publicKeyToAddress } from 'viem/accounts';

/** The contracts check the bytes that a "0x" text spells, not its characters. */
export const signable = (data: string): SignableMessage => (isHex(data) ? { raw: data } : data);

/** The address whose key signed the message. At once, which the client library's own does not offer. */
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
