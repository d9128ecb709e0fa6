import type { Store } from '../../models/store.ts';

/** What all wallets of the process share: the store that the host has given. */
export const root: { store?: Store } = {};
