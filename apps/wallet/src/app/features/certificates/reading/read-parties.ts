import type { ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import type { Parties } from '@zerlin/zerlinjs/issuer';

export interface KnownParties extends Parties {
  isOwn: boolean;
  /** Somebody has reserved the id in this wallet's name. No brand can issue a certificate under it any more. */
  isReservedForWallet: boolean;
}

/**
 * Who owns and who issued a certificate, as the chain says now. Rejects on an outage, and if the node has not got to the
 * block `since`.
 */
export async function readParties(
  wallet: ZerlinWallet,
  certificateId: ZerlinTokenId,
  since?: number,
): Promise<KnownParties> {
  const { partiesOnChain } = await import('@zerlin/zerlinjs/issuer'); // the first screen does without it
  const parties = await partiesOnChain(wallet, certificateId, since);
  const isOwn = isSameAddress(parties.owner, wallet.address);
  return { ...parties, isOwn, isReservedForWallet: isOwn && !parties.issuer };
}
