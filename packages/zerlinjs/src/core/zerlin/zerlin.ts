import type { ContractAddressFile, GasOptions, ZerlinConfiguration } from '../../models/configuration.ts';
import { NETWORK } from '../../models/network.ts';
import type { Store } from '../../models/store.ts';
import type { ChainClient } from '../libs/chain-client/chain-client.ts';
import type { DateReader, HttpFetch, HttpRequestInterceptor } from '../libs/http-client.ts';
import { root } from '../wallet/root.ts';
import { ZerlinWalletBuilder } from '../wallet/wallet-builder.ts';
import { connect } from './connect.ts';

/** Where the host app keeps JSON values. `getItem` may reject for a key that is absent. */
export interface KeptFiles {
  getItem(key: string): Promise<unknown>;
  setItem(key: string, value: unknown): Promise<unknown>;
}

export interface CustomConfiguration {
  httpInterceptor?: { httpRequestInterceptor: HttpRequestInterceptor };
  httpFetch?: HttpFetch;
  /** For a host app that can read headers which the browser hides. */
  dateReader?: DateReader;
  /** Instead of the network's address file. */
  protocolConfiguration?: ContractAddressFile;
  /** Keeps each network's last good address file under its URL. It serves while no new one can be had. */
  keptFiles?: KeptFiles;
  defaultZerlinPrivacyGateway?: string;
  gasStation?: string;
  /** The node's URL, or a client for it. */
  httpProvider?: string | ChainClient;
  transactionOptions?: GasOptions;
  deepLink?: string;
  walletReward?: { address?: string };
  brandDataHubReward?: { address?: string };
  blockchainProxy?: ZerlinConfiguration['blockchainProxy'];
  faucetUrl?: string;
  mainNetworks?: ZerlinConfiguration['mainNetworks'];
}

/** The SDK's entry point: `init` returns the wallet builder of one network. */
export class Zerlin {
  async init(networkName: NETWORK = NETWORK.testnet, custom: CustomConfiguration = {}): Promise<ZerlinWalletBuilder> {
    const { configuration } = await connect(networkName, custom);
    return new ZerlinWalletBuilder(configuration);
  }

  /** Sets the store that backs the cache of all wallets created from now on. */
  setStore(store: Store): this {
    root.store = store;
    return this;
  }

  /** @deprecated Use `init`. */
  connectToProtocol(networkName: NETWORK): Promise<ZerlinWalletBuilder> {
    return this.init(networkName);
  }

  /** @deprecated Use `setStore`. */
  setCache(): this {
    console.error('setCache method does not exist anymore. Please use setStore');
    return this;
  }

  /** @deprecated Use `ZerlinWallet.setDefaultQuery`. */
  setDefaultQuery(): never {
    throw new Error(
      'this method has been deprecated: this method is available in ZerlinWallet class (wallet.setDefaultQuery)',
    );
  }

  /** @deprecated Does nothing. */
  fromCustomConfiguration(): void {
    return undefined;
  }
}
