import type { Network } from '@zerlin/deployment';
import type {
  CustomConfiguration,
  DateReader,
  Store,
  Zerlin,
  ZerlinWallet,
  ZerlinWalletBuilder,
} from '@zerlin/zerlinjs';
import { environment } from '../../../environments/environment';
import type { ProxyService } from '../platform/proxy.service';

interface Surroundings {
  /** Keeps what the SDK has read. */
  store?: Store;
  keptFiles?: CustomConfiguration['keptFiles'];
  httpRequestInterceptor?: ProxyService['requestInterceptor'];
  dateReader?: DateReader;
  mainNetworks?: ZerlinWallet['configuration']['mainNetworks'];
}

/** Connects the certificate SDK to a network. Like all of this file, it runs without Angular. */
export function connectSdk(
  sdk: Zerlin,
  network: Network,
  { store, keptFiles, httpRequestInterceptor, dateReader, mainNetworks }: Surroundings = {},
): Promise<ZerlinWalletBuilder> {
  if (store) sdk.setStore(store);
  return sdk.init(network, {
    transactionOptions: environment.transactionOptions,
    httpProvider: environment.blockchainProvider[network],
    blockchainProxy: environment.blockchainProxy,
    dateReader,
    mainNetworks,
    keptFiles,
    ...(httpRequestInterceptor && { httpInterceptor: { httpRequestInterceptor } }),
  });
}

/** The wallet of a recovery phrase. Without one it is read-only. */
export async function openWallet(sdk: ZerlinWalletBuilder, mnemonic?: string): Promise<ZerlinWallet> {
  const wallet = mnemonic ? await sdk.openMnemonic(mnemonic) : sdk.readOnlyWallet();
  return wallet.setDefaultQuery({
    ...wallet.globalConfiguration.defaultQuery,
    advanced: { languages: [...navigator.languages] },
    issuer: { waitingIdentity: environment.features.waitingIdentity, forceRefresh: false },
  });
}
