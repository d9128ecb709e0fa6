import { Zerlin } from './core/zerlin/zerlin.ts';

export default Zerlin;
export { Zerlin };
export type { CustomConfiguration } from './core/zerlin/zerlin.ts';
export { ZerlinWallet } from './core/wallet/zerlin-wallet.ts';
export type { ZerlinWalletBuilder } from './core/wallet/wallet-builder.ts';
export { ChainClient } from './core/libs/chain-client/chain-client.ts';
export type {
  DateReader,
  HttpFetch,
  HttpRequestInterceptor,
  InterceptedRequest,
  RequestConfiguration,
} from './core/libs/http-client.ts';
export * as libs from './libs.ts';
export * as Models from './models/groups.ts';
export * from './models/index.ts';
