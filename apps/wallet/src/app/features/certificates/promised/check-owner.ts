import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import type { ZerlinService } from '../../../core/account/zerlin.service';
import { keyOf } from '../reading/held-certificate';
import { readParties } from '../reading/read-parties';
import type { PendingNftRecord, PendingNftService } from './pending-nft.service';

/** Asks the chain who owns a pending certificate, and tells `PendingNftService` what that means for it. */
export async function checkOwner(
  pending: PendingNftService,
  zerlin: ZerlinService,
  asked: PendingNftRecord,
): Promise<void> {
  const { certificateId, network, chainType } = asked;
  const { owner, isOwn, isReservedForWallet } = await readParties(await zerlin.waitForWallet(network), certificateId);
  const record = pending.getPromisedNfts(chainType).find((each) => keyOf(each) === keyOf(asked));
  // A node that names no owner may be behind the others. If it counted, each change of node would reload the lists.
  if (!record || !owner) return;
  if (isReservedForWallet !== !!record.isRefuted) pending.refute(record, isReservedForWallet);
  if (isOwn || isSameAddress(owner, record.formerOwner)) return;
  pending.replace(record, record.formerOwner ? undefined : { ...record, formerOwner: owner });
}
