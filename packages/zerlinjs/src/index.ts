export * from './models/index.ts';
export { ZerlinWallet } from './core/wallet/zerlin-wallet.ts';
