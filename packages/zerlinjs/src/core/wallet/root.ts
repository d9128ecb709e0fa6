import type { Store } from '../../models/store.ts';
import { MemoryStore } from './services/simple-store/memory-store.ts';

/** Services shared by all wallets of the process: the store set by `Zerlin.setStore`. */
export const root: { store?: Store } = {};

/** Lets the wallets created from now on share what they have read. By default each keeps that for itself. */
export function shareMemory(): void {
  root.store = new MemoryStore();
}
