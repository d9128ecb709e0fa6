export { network } from './data/network.ts';
export { MIVEX } from './mivex.ts';
export type * from './models/index.ts';
export { utils } from './utils.ts';
export { clearWallet, createOrRetrieveWallet, type ProxyKeyStore } from './wallet-creator.ts';
