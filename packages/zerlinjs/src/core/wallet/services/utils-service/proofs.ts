import { encodeAbiParameters, keccak256, parseAbiParameters, type Address } from 'viem';
import type { Signature } from '../../../../models/signature.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { serverClock } from '../../../libs/server-clock.ts';
import type { Services } from '../../service.ts';

/** Signs that a certificate may go to the next owner, with the key derived from its passphrase. */
export async function signProofForRequestToken(
  { wallet }: Services<'wallet'>,
  certificateId: ZerlinTokenId,
  addressNextOwner: string,
  privateKeyPreviousOwner: string,
): Promise<Signature> {
  const claim = encodeAbiParameters(parseAbiParameters('uint256, address'), [
    BigInt(certificateId),
    addressNextOwner as Address,
  ]);
  return wallet.signProof(keccak256(claim), privateKeyPreviousOwner);
}

/**
 * Signs a timestamped request to read a certificate's content. Issuers' servers verify this exact text. With the
 * wallet's own key, use `generateAuthentificationHeader` instead: it asks first whether a stranger could replay it.
 */
export async function signProofForRpc(
  { wallet }: Services<'wallet'>,
  certificateId: ZerlinTokenId,
  privateKey?: string,
): Promise<Signature> {
  return wallet.signProof(
    JSON.stringify({ certificateId, timestamp: new Date(serverClock.now()).toISOString() }),
    privateKey,
  );
}
