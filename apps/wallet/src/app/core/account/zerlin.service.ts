import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import type { Network } from '@zerlin/deployment';
import type { SendResult, ZerlinWallet, ZerlinWalletBuilder } from '@zerlin/zerlinjs';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import {
  NEVER,
  ReplaySubject,
  Subject,
  defer,
  distinctUntilChanged,
  first,
  firstValueFrom,
  fromEvent,
  ignoreElements,
  merge,
  retry,
  skip,
  switchMap,
  takeUntil,
  throwError,
  timeout,
  timer,
  type MonoTypeOperatorFunction,
  type Observable,
} from 'rxjs';
import { CHAIN_TYPE_DETAILED, getNetworkOfType, type ChainType } from '../../../config/chain-types';
import { storageKeys } from '../../../config/storage-keys';
import { environment } from '../../../environments/environment';
import { readServerDate } from '../native/server-date';
import { UnreachableError } from '../platform/failures';
import { ProxyService } from '../platform/proxy.service';
import { StorageService } from '../platform/storage.service';
import { CertificateCache } from './certificate-cache';
import { PhraseStore } from './phrase-store';
import { sdkSettings, withDefaultQuery } from './sdk';
import { SecureStoreError, UnreadableStoreError } from './store-errors';
import { UserService } from './user.service';

/** A transaction that the chain has carried out, and the wallet that sent it. */
export interface MinedTransaction extends SendResult {
  wallet: ZerlinWallet;
}

const isWebEdition = environment.appType === 'web';

const loadSdk = () => import('@zerlin/zerlinjs'); // lazy: it is half of the app's size
/** All that the web edition needs. It is in that edition's first file. */
const loadSdkWithoutPhrases = () => import('@zerlin/zerlinjs/connect');

/** The secure store keeps the wallet from opening. */
export interface FailedOpening {
  error: unknown;
  retry: () => void;
}

/** Without a network the wallet does not open, so waiting for it needs a timeout. */
const defaultTimeout = 30_000;

/** For a user who is waiting: a wallet that takes longer to open is offline. */
export const walletTimeout = 10_000;

/** Unlike `withTimeout`, it unsubscribes: a wait that has timed out would otherwise still open its network later. */
const openWithin = <T>(time: number): MonoTypeOperatorFunction<T> =>
  timeout({ first: time, with: () => throwError(() => new UnreachableError('The wallet has not opened')) });

/**
 * Owns the certificate SDK: the wallet of the stored recovery phrase, with one instance per network. Use
 * `waitForWallet` and `waitForAddress` for an action, and the streams to follow changes.
 */
@Injectable({ providedIn: 'root' })
export class ZerlinService {
  private readonly user = inject(UserService);
  private readonly phrase = inject(PhraseStore);
  private readonly platform = inject(Platform);
  private readonly proxy = inject(ProxyService);
  private readonly certificateCache = inject(CertificateCache);
  private readonly nativeStorage = inject(StorageService).nativeStorage;
  private readonly address = new ReplaySubject<string>(1);
  private readonly networks = new ReplaySubject<Network>();
  private readonly mined = new Subject<MinedTransaction>();
  private readonly wanted = new Subject<void>();
  private readonly failed = new Subject<FailedOpening>();

  /** The address is the same on every network. */
  readonly $address = this.address.asObservable();
  /**
   * Like `$address`, but does not wait for the SDK: until the wallet has opened it gives the address of the last run,
   * or undefined at a first start. Use it to show what the wallet holds, never as the receiver of anything.
   */
  readonly $expectedAddress: Observable<string | undefined> = merge(
    defer(() => this.user.rememberedWallet()).pipe(takeUntil(this.$address)),
    this.$address,
  ).pipe(distinctUntilChanged());
  /** Emits a network each time the wallet opens, and replays all of them. The first is always the edition's own. */
  readonly $walletInitialize = this.networks.asObservable();
  readonly $mined = this.mined.asObservable();
  readonly $failed = this.failed.asObservable();

  /** The network that the wallet has opened on. Another main network stands in for the edition's own. */
  private home = environment.network;
  private wallets = new Map<Network, Promise<ZerlinWallet>>();
  private readonly builders = new Map<Network, Promise<ZerlinWalletBuilder>>();
  private opening?: Promise<void>;
  private reading?: Promise<string | undefined>;

  /**
   * Loads the SDK and opens the wallet, once. The app calls it when the first page is shown, so that the SDK does not
   * compete with that page; a wait for the wallet calls it sooner. After a failed attempt it tries again at once.
   */
  open(): void {
    this.opening ??= this.platform.ready().then(() => this.initialize());
    this.wanted.next();
  }

  /**
   * The wallet on a network, by default any main network: all have the same key, and read links alike. Rejects unless it
   * has opened within the time limit. In the web edition it rejects at once if the SDK's code can't be loaded.
   */
  waitForWallet(network?: Network, timeLimit = defaultTimeout): Promise<ZerlinWallet> {
    this.open();
    const wallet = this.$walletInitialize.pipe(
      first(),
      switchMap(() => this.getWalletInstance(network ?? this.home)),
    );
    const missingSdk = isWebEdition ? defer(loadSdkWithoutPhrases).pipe(ignoreElements()) : NEVER;
    return firstValueFrom(merge(wallet, missingSdk).pipe(openWithin(timeLimit)));
  }

  /** Rejects unless the wallet has opened within the time limit. */
  waitForAddress(timeLimit = defaultTimeout): Promise<string> {
    this.open();
    return firstValueFrom(this.$address.pipe(openWithin(timeLimit)));
  }

  /** Neither waits for the start nor times out, unlike `waitForWallet`. Without a stored phrase it is read-only. */
  async getWalletInstance(network: Network): Promise<ZerlinWallet> {
    const building = this.wallets.get(network) ?? this.buildWallet(network);
    const wallet = await building;
    if (isWebEdition) return wallet;
    // Keep the working wallet if the secure store is unreadable for a moment.
    const mnemonic = await this.mnemonic().catch(() => wallet.mnemnonic);
    if (mnemonic === wallet.mnemnonic) return wallet;
    if (this.wallets.get(network) === building) {
      this.wallets = new Map();
      void this.announceWallet().catch((error: unknown) => console.warn('The other wallet is not announced', error));
    }
    return this.getWalletInstance(network);
  }

  /** Reads from a network without the key, so also while the wallet can't be opened. */
  async openReader(network: Network): Promise<ZerlinWallet> {
    return (await this.builder(network)).readOnlyWallet();
  }

  switchChainType(chainType: ChainType): void {
    this.user.$chainType.set(chainType);
    // Emit the new network only after the wallet has opened.
    void firstValueFrom(this.$walletInitialize).then(() => this.networks.next(getNetworkOfType(chainType)));
  }

  /** Replaces the wallet by that of another phrase. Fails for an invalid phrase. */
  switchWallet(mnemonic: string): Observable<ZerlinWallet> {
    return defer(async () => {
      await this.builder(this.home); // fails offline, before the old phrase is overwritten
      await this.queuePhraseWrite(() => firstValueFrom(this.user.setMnemonic(mnemonic)));
      // Built from the given phrase: if the store fails to read now, the old wallet must not be announced.
      this.wallets = new Map();
      await this.buildWallet(this.home, mnemonic);
      return this.announceWallet();
    });
  }

  /** Sets whether certificates show issuer identities that are submitted but not yet validated. */
  switchWaitingIdentity(isWaitingIdentity: boolean): Observable<true> {
    return defer(async () => {
      await firstValueFrom(this.$walletInitialize);
      for (const building of this.wallets.values()) {
        void building.then((wallet) => {
          const query = wallet.globalConfiguration.defaultQuery;
          wallet.setDefaultQuery({ ...query, issuer: { waitingIdentity: isWaitingIdentity } });
        });
      }
      return true as const;
    });
  }

  private initialize(): void {
    this.user.$chainType.get().subscribe(() => void this.start());
    // At each resume: the keystore may have hidden the newer phrase of an import that was interrupted.
    this.user.$secureStorage.pipe(skip(1)).subscribe(() => {
      this.wallets
        .get(this.home)
        ?.then(() => this.getWalletInstance(this.home))
        .catch(() => undefined);
    });
  }

  /** Runs each time the chain type is set, also to the same value. The wallet itself is the same on every network. */
  private async start(): Promise<void> {
    const $retryNow = merge(this.wanted, fromEvent(window, 'online'));
    const builder = await retryWithBackoff((attempt) => this.connect(attempt), $retryNow);
    try {
      if (!isWebEdition) {
        await this.queuePhraseWrite(() => this.phrase.createIfAbsent(() => builder.fromRandomMnemonic().mnemnonic!));
      }
      await retryWithBackoff(() => this.announceWallet(), $retryNow);
    } catch (error) {
      this.failed.next({ error, retry: () => void this.start() });
    }
  }

  /** Each attempt takes the next main network, so that one whose address file is gone can't keep the wallet closed. */
  private async connect(attempt: number): Promise<ZerlinWalletBuilder> {
    const { name } = CHAIN_TYPE_DETAILED.mainnet[attempt % CHAIN_TYPE_DETAILED.mainnet.length]!;
    const builder = await this.builder(name);
    this.home = name;
    return builder;
  }

  private async announceWallet(): Promise<ZerlinWallet> {
    const wallet = await this.getWalletInstance(this.home);
    if (!isWebEdition) {
      // The address of a read-only wallet must not be announced or recorded.
      if (!wallet.mnemnonic) throw new UnreadableStoreError(storageKeys.mnemonic);
      await this.phrase.remember(wallet.address).catch(() => undefined); // retried at the next start
    }
    this.address.next(wallet.address);
    this.networks.next(environment.network);
    return wallet;
  }

  private buildWallet(network: Network, mnemonic?: string): Promise<ZerlinWallet> {
    const building = this.newWallet(network, mnemonic);
    this.wallets.set(network, building);
    building.catch(() => {
      if (this.wallets.get(network) === building) this.wallets.delete(network); // the next call retries
    });
    return building;
  }

  private async newWallet(network: Network, given?: string): Promise<ZerlinWallet> {
    const builder = await this.builder(network);
    const mnemonic = isWebEdition ? undefined : (given ?? (await this.mnemonic()));
    const wallet = withDefaultQuery(mnemonic ? await builder.openMnemonic(mnemonic) : builder.readOnlyWallet());
    wallet.watch.on('TransactionMined', (result) => this.mined.next({ ...(result as SendResult), wallet }));
    return wallet;
  }

  private builder(network: Network): Promise<ZerlinWalletBuilder> {
    return this.builders.get(network) ?? this.initializeSdk(network);
  }

  private initializeSdk(network: Network): Promise<ZerlinWalletBuilder> {
    const initializing = this.loadAndInitSdk(network);
    this.builders.set(network, initializing);
    initializing.catch(() => {
      if (this.builders.get(network) === initializing) this.builders.delete(network);
    });
    return initializing;
  }

  private async loadAndInitSdk(network: Network): Promise<ZerlinWalletBuilder> {
    const settings = sdkSettings(network, {
      keptFiles: this.nativeStorage,
      httpRequestInterceptor: this.proxy.requestInterceptor,
      dateReader: readServerDate,
      mainNetworks: Object.fromEntries(CHAIN_TYPE_DETAILED.mainnet.map(({ name }) => [name, () => this.builder(name)])),
    });
    if (isWebEdition) {
      const { connect } = await loadSdkWithoutPhrases();
      return connect(network, settings) as Promise<ZerlinWalletBuilder>; // the web edition opens no recovery phrase
    }
    const { Zerlin } = await loadSdk();
    return new Zerlin().setStore(this.certificateCache).init(network, settings);
  }

  /** Concurrent callers share one read of the secure store: a list may ask once per certificate. */
  private mnemonic(): Promise<string | undefined> {
    return (this.reading ??= firstValueFrom(this.user.getMnemonic()).finally(() => (this.reading = undefined)));
  }

  /** Keeps a start from reading the phrase in the middle of an import, and discards the shared read afterwards. */
  private queuePhraseWrite<T>(write: () => Promise<T>): Promise<T> {
    return runInQueue(this, () => write().finally(() => (this.reading = undefined)));
  }
}

/** Retries until the network is back, with exponential backoff. A failure of the secure store is passed on. */
function retryWithBackoff<T>(action: (attempt: number) => Promise<T>, $retryNow: Observable<unknown>): Promise<T> {
  const delay = (error: unknown, attempt: number): Observable<unknown> => {
    if (error instanceof SecureStoreError) throw error;
    return merge(timer(Math.min(1000 * 2 ** attempt, 30_000)), $retryNow);
  };
  let attempts = 0;
  return firstValueFrom(defer(() => action(attempts++)).pipe(retry({ delay })));
}
