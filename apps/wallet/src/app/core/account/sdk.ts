import type { Network } from '@zerlin/deployment';
import type { CustomConfiguration, DateReader, ZerlinWallet } from '@zerlin/zerlinjs';
import { environment } from '../../../environments/environment';
import type { ProxyService } from '../platform/proxy.service';

interface Surroundings {
  keptFiles?: CustomConfiguration['keptFiles'];
  httpRequestInterceptor?: ProxyService['requestInterceptor'];
  dateReader?: DateReader;
  mainNetworks?: ZerlinWallet['configuration']['mainNetworks'];
}

/** How the certificate SDK connects to a network. Like all of this file, it runs without Angular. */
export const sdkSettings = (
  network: Network,
  { httpRequestInterceptor, ...surroundings }: Surroundings = {},
): CustomConfiguration => ({
  transactionOptions: environment.transactionOptions,
  httpProvider: environment.blockchainProvider[network],
  blockchainProxy: environment.blockchainProxy,
  ...surroundings,
  ...(httpRequestInterceptor && { httpInterceptor: { httpRequestInterceptor } }),
});

/** Sets what the wallet reads of a certificate, unless a caller asks for more. */
export const withDefaultQuery = (wallet: ZerlinWallet): ZerlinWallet =>
  wallet.setDefaultQuery({
    ...wallet.globalConfiguration.defaultQuery,
    advanced: { languages: [...navigator.languages] },
    issuer: { waitingIdentity: environment.features.waitingIdentity, forceRefresh: false },
  });
