import type { ZerlinConfiguration } from '../../models/configuration.ts';
import type { ConsolidatedCertificateRequest } from '../../models/query.ts';
import type { ChainClient } from '../libs/chain-client/chain-client.ts';
import { registerSingletons, type Factories } from '../libs/container.ts';
import { root } from './root.ts';
import type { WatcherParameter } from './services/blockchain-event-watcher-service/blockchain-event-watcher-service.ts';
import { createPassphraseMethods } from './services/wallet-custom-method-service/methods.ts';
import { WalletCustomMethodService } from './services/wallet-custom-method-service/wallet-custom-method-service.ts';
import type { CustomCall, CustomSendTransaction, CustomSign } from './services/wallet-service/wallet-service.ts';
import { walletServices, type WalletServices } from './wallet-services.ts';

export interface Account {
  address: string;
  /** Absent when somebody else signs for the address. */
  privateKey?: string;
}

export interface WalletOrigin {
  account: Account;
  /** The recovery phrase, exactly as it was given. */
  mnemonic?: string;
  web3?: ChainClient;
}

/** One account on one network. */
export class ZerlinWallet {
  readonly account: Account;
  readonly mnemnonic?: string;
  /** Inherits the shared store from `root`. */
  private readonly services = Object.create(root) as WalletServices;

  constructor({ account, mnemonic, web3 }: WalletOrigin, configuration: ZerlinConfiguration) {
    this.registerSingletons(walletServices);
    this.registerSingletons({ http: () => configuration.zerlinHttpClient });
    this.services.configuration.zerlinConfiguration = configuration;
    if (web3) this.services.chain.web3 = web3;
    this.services.wallet.account = account;
    this.account = account;
    this.mnemnonic = mnemonic;
    // Create both now: the cache captures the current store, and the watcher must see the first listener.
    void this.services.cache;
    void this.services.watcher;
  }

  get address(): string {
    return this.account.address;
  }

  get privateKey(): string | undefined {
    return this.account.privateKey;
  }

  /** @deprecated Use `address`. */
  get publicKey(): string {
    console.warn('publicKey is deprecated use address instead. It will be removed in a next version');
    return this.address;
  }

  get configuration() {
    return this.services.configuration.zerlinConfiguration;
  }

  get globalConfiguration() {
    return this.services.globalConfiguration;
  }

  setDefaultQuery(query: ConsolidatedCertificateRequest): this {
    this.services.globalConfiguration.setDefaultQuery(query);
    return this;
  }

  get contracts() {
    return this.services.contracts;
  }

  /** Sends a transaction of `contracts` so that what it changes stands against a node that is behind. */
  get ownChanges() {
    return this.services.ownChanges;
  }

  get utils() {
    return this.services.utils;
  }

  /** Emits the wallet's chain events and cache changes. */
  get watch() {
    return this.services.eventEmitter.EE;
  }

  get web3(): ChainClient {
    return this.services.chain.web3;
  }

  get walletservice() {
    return this.services.wallet;
  }

  get methods() {
    return new WalletCustomMethodService(this.services).getMethods();
  }

  get passphrases() {
    return createPassphraseMethods(this.services);
  }

  /** The operations of `methods`, grouped by theme and with named parameters. */
  get zerlinMethods() {
    return new WalletCustomMethodService(this.services).zerlinMethods();
  }

  get requestPoa() {
    return this.methods.requestPoa;
  }

  get requestZelk() {
    return this.methods.requestZelk;
  }

  /** Adds a chain event to watch. Polling starts when a listener for one of its names is added. */
  customWatch(parameter: WatcherParameter) {
    this.services.watcher.addWatchParameter(parameter);
    return this.watch;
  }

  setCustomSendTransaction(send: CustomSendTransaction): this {
    this.services.wallet.userCustomSendTransaction = send;
    return this;
  }

  setCustomCall(call: CustomCall): this {
    this.services.wallet.userCustomCall = call;
    return this;
  }

  setCustomSign(sign: CustomSign): this {
    this.services.wallet.userCustomSign = sign;
    return this;
  }

  registerSingletons(factories: Factories<WalletServices>): void {
    registerSingletons(this.services, factories);
  }
}
