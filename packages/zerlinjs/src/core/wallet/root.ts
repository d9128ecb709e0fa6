import type { Store } from '../../models/store.ts';

/** Services shared by all wallets of the process: the store set by `Zerlin.setStore`. */
export const root: { store?: Store } = {};
