import type { IdentitySummary } from '../../../../models/identity.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';

/** Concurrency limit: a history can be long, and each of its entries takes a few requests. */
export const readsAtOnce = 20;

/** What `read` gives, or `unread` if it fails or takes longer than until `end`, a time of `performance.now()`. */
export async function readUntil<Value>(end: number, read: () => Promise<Value>, unread: Value): Promise<Value> {
  const left = end - performance.now();
  return left > 0 ? withTimeout(left, read()).catch(() => unread) : unread;
}

export const unreadIdentity = (address: string): IdentitySummary => ({
  address,
  data: undefined,
  imprint: undefined,
  isAuthentic: false,
  isUnchecked: true,
  isApproved: false,
  isApprovalUnchecked: true,
});
