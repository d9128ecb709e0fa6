import type { TransactionReceipt } from '../../../../models/send-result.ts';
import { pause } from '../../../libs/promise/pause.ts';

export interface BatchRecord {
  txHash: string;
  /** The signed transaction. */
  txRow: string;
  creationDate: Date;
}

/** Polls the receipts every second; rejects with the transactions that reverted or timed out. */
export async function watchPendingTransactions(
  records: readonly BatchRecord[],
  getReceipt: (hash: string) => Promise<TransactionReceipt | null>,
): Promise<string> {
  const timeout = 10_000 + 250 * records.length;
  const failed: BatchRecord[] = [];
  let pending = [...records];

  const settle = async (record: BatchRecord): Promise<boolean> => {
    const receipt = await getReceipt(record.txHash).catch(() => null);
    const tooLate = !receipt && Date.now() - record.creationDate.getTime() > timeout;
    if (tooLate || receipt?.status === false) failed.push(record);
    return tooLate || receipt !== null;
  };

  for (;;) {
    await pause(1_000);
    if (pending.length === 0) break;
    const settled = await Promise.all(pending.map(settle));
    pending = pending.filter((_, position) => !settled[position]);
  }
  return failed.length === 0 ? 'Everything is awesome' : Promise.reject(failed);
}
