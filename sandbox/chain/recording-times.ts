import type { Hash } from 'viem';
import type { Anvil } from './anvil.ts';

export interface RecordingAnvil extends Anvil {
  /** When a mined transaction was first seen, in milliseconds of this machine's clock. */
  recordedAt(transaction: Hash, blockSeconds: number): number;
}

/** The same node, but it notes when each transaction was mined: a block's own time is in whole seconds, and drifts. */
export function recordingTimes(anvil: Anvil): RecordingAnvil {
  const startedAt = Date.now();
  const times = new Map<Hash, number>();
  const record = (transaction: Hash): number => {
    if (!times.has(transaction)) times.set(transaction, Date.now());
    return times.get(transaction)!;
  };
  return {
    ...anvil,
    async request(method, params) {
      const result = await anvil.request(method, params);
      const mined = (result as { transactionHash?: Hash } | null | undefined)?.transactionHash; // only in a receipt
      if (mined) record(mined);
      return result;
    },
    recordedAt(transaction, blockSeconds) {
      const isFromSavedState = !times.has(transaction) && (blockSeconds + 1) * 1000 <= startedAt;
      return isFromSavedState ? blockSeconds * 1000 : record(transaction);
    },
  };
}
