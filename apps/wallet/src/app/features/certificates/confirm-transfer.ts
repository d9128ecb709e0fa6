import type { SendResult, ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/frame';
import { withTimeout } from '../../core/helpers/with-timeout';

/** Milliseconds for which a failed transfer waits to learn from the chain who owns the certificate now. */
const recheckTimeout = 5000;

/**
 * Resolves once the chain has confirmed a running transfer, with undefined if its receipt got lost. A `TimeoutError`
 * means that the transfer may still go through.
 */
export async function confirmTransfer(
  transfer: Promise<SendResult>,
  { contracts }: ZerlinWallet,
  certificateId: ZerlinTokenId,
  receiver: string,
): Promise<SendResult | undefined> {
  try {
    return await untilConfirmed(transfer);
  } catch (error) {
    const { ownerOf } = contracts.smartAssetContract.methods;
    const owner = await withTimeout(recheckTimeout, ownerOf(certificateId).call()).catch(() => undefined);
    if (owner?.toLowerCase() === receiver.toLowerCase()) return undefined;
    throw error;
  }
}
