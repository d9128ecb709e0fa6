import type { TransferEventSummary } from '@zerlin/zerlinjs';
import { expect, it } from 'vitest';
import { findMostRecentTransferEventTo } from './find-most-recent-transfer-event-to';

const transfer = (transactionHash: string, _to: string, timestamp: number) =>
  ({ transactionHash, returnValues: { _to }, timestamp }) as unknown as TransferEventSummary;

it('finds the last time that an address received the certificate', () => {
  const events = [
    transfer('a', '0xAb', 1),
    transfer('b', '0xAb', 5),
    transfer('c', '0xAb', 5),
    transfer('d', '0xab', 9),
  ];

  expect(findMostRecentTransferEventTo({ transfer: events }, '0xAb')?.transactionHash).toBe('b');
  expect(findMostRecentTransferEventTo({ transfer: events }, '0xAB')).toBeNull();
  expect(findMostRecentTransferEventTo({}, '0xAb')).toBeNull();
});
