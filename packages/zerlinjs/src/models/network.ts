/** The networks that the protocol runs on, by the names that links, caches and servers know them by. */
export const NETWORK = {
  testnet: 'testnet',
  mainnet: 'mainnet',
  zerlinTestnet: 'zerlintestnet',
  mumbai: 'mumbai',
  polygon: 'polygon',
  quomet: 'quomet',
  marvolt: 'marvolt',
  norelle: 'norelle',
} as const;
export type NETWORK = (typeof NETWORK)[keyof typeof NETWORK];
