import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TransactionReceipt } from '../../../../models/send-result.ts';
import { watchPendingTransactions } from './watch-pending-transactions.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const record = (txHash: string) => ({ txHash, txRow: '0x', creationDate: new Date() });
const receipts: Record<string, Partial<TransactionReceipt>> = { mined: { status: true }, refused: { status: false } };

it.each([
  [[], 1_000, 'Everything is awesome'],
  [['mined', 'mined'], 2_000, 'Everything is awesome'],
  [['mined', 'refused', 'mined'], 2_000, ['refused']],
  [['lost'], 12_000, ['lost']],
  [['lost', 'refused'], 12_000, ['refused', 'lost']],
])('A batch of %j is settled after %i ms', async (hashes, milliseconds, outcome) => {
  const settled = vi.fn();
  watchPendingTransactions(hashes.map(record), async (hash) => (receipts[hash] as TransactionReceipt) ?? null).then(
    settled,
    (failed: { txHash: string }[]) => settled(failed.map(({ txHash }) => txHash)),
  );

  await vi.advanceTimersByTimeAsync(milliseconds - 1);
  expect(settled).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(settled).toHaveBeenCalledWith(outcome);
});
