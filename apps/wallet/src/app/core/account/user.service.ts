import { Injectable, inject } from '@angular/core';
import { validateMnemonic } from '@scure/bip39';
import { wordlist } from '@scure/bip39/wordlists/english';
import {
  ReplaySubject,
  Subject,
  defer,
  first,
  firstValueFrom,
  from,
  map,
  retry,
  switchMap,
  tap,
  timeout,
  type Observable,
} from 'rxjs';
import { ChainType, getChainTypeFromNetwork } from '../../../config/chain-types';
import { storageKeys } from '../../../config/storage-keys';
import { environment } from '../../../environments/environment';
import { decryptWithPassphrase, encryptWithPassphrase } from '../helpers/passphrase-cipher';
import { AbsentKeyError } from '../native/absent-key';
import type { SecureStore } from '../native/secure-storage';
import { NativeStorageObservableCache, SecureStorageObservableCache } from '../platform/observable-cache-storage';
import { StorageService } from '../platform/storage.service';
import { CertificateCache } from './certificate-cache';

/** Whether a wallet has a backup of one kind, and since when. */
export interface BackupStatusRecord {
  address: string;
  type: 'google' | 'icloud' | 'manual';
  /** Of the cloud account. */
  email?: string;
  /** Milliseconds since 1970. */
  date: number;
  isBackedUp: boolean;
}

/** A recovery phrase should be stored, but the secure store returns none. It must not be overwritten. */
export class UnreadableStoreError extends Error {
  constructor() {
    super('The secure store does not give out the recovery phrase');
    this.name = 'UnreadableStoreError';
  }
}

/** A write to the secure store failed; the previous value is kept. */
export class RefusedWriteError extends Error {
  constructor(key: string, cause: unknown) {
    super(`The secure store does not take the ${key}`, { cause });
    this.name = 'RefusedWriteError';
  }
}

/**
 * The user's stored state: the recovery phrase, the PIN and two flags in the secure store, the rest in the native
 * store. Reads and writes of secrets wait until `initSecureStorage` has opened the secure store.
 */
@Injectable({ providedIn: 'root' })
export class UserService {
  private readonly storage = inject(StorageService);
  private readonly nativeStorage = this.storage.nativeStorage;
  private readonly certificateCache = inject(CertificateCache);
  private readonly openedStore = new ReplaySubject<SecureStore>(1);
  private readonly pinCodeStored = new Subject<void>();

  /** Emits a new store each time it is opened: at the start and after each resume. */
  readonly $secureStorage = this.openedStore.asObservable();
  hasFakeLoggedIn = false;

  readonly $chainType = this.cell<ChainType>(
    storageKeys.userChainType,
    getChainTypeFromNetwork(environment.network) ?? ChainType.mainnet,
  );
  readonly hasAgreePrivacyPolicy = this.cell(storageKeys.privacyPolicyStatus, false);
  readonly $devToolStorage = this.cell(storageKeys.hasDevTools, false);
  readonly $numberOfAppLaunch = this.cell(storageKeys.numberOfAppLaunch, 0);
  readonly $backup = this.cell<readonly BackupStatusRecord[]>(storageKeys.hasBackupStatusKey, []);

  readonly hasPinCode = this.isStored(storageKeys.pinCode);
  readonly $pinCodeStored = this.pinCodeStored.asObservable();

  /** Rejects with a `NoScreenLockError` on an Android phone without a screen lock. */
  async initSecureStorage(): Promise<void> {
    this.openedStore.next(await this.storage.secureStorage.create(environment.secureStorageKey));
  }

  /**
   * The recovery phrase, each time that the store is opened; undefined when there never was one. Fails when the store
   * can't be read.
   */
  getMnemonic(): Observable<string | undefined> {
    return this.$secureStorage.pipe(switchMap((store) => withRetries(() => this.readMnemonic(store))));
  }

  /** Emits once the phrase is stored, and fails if it can't be. Throws at once for an invalid phrase. */
  setMnemonic(mnemonic: string): Observable<true> {
    if (!validateMnemonic(mnemonic, wordlist)) throw new Error('no possible to save mnemonic not valid');
    return defer(() => this.replaceMnemonic(mnemonic)).pipe(map(() => true as const));
  }

  /** Records the wallet's address outside the secure store, so that a lost phrase is not mistaken for a first start. */
  async rememberWallet(address: string): Promise<void> {
    const noted = await this.nativeStorage.getItem(storageKeys.walletAddress).catch(() => undefined);
    if (noted !== address) await this.nativeStorage.setItem(storageKeys.walletAddress, address);
  }

  getEncryptedMnemonic(): Observable<string> {
    return this.getMnemonic().pipe(
      map((mnemonic) => {
        if (!mnemonic) throw new Error('There is no recovery phrase to encrypt');
        return encryptWithPassphrase(mnemonic, environment.backupSecret);
      }),
    );
  }

  decryptMnemonic(encrypted: string): string {
    return decryptWithPassphrase(encrypted, environment.backupSecret);
  }

  /** Deletes the phrase, the PIN and the flags. */
  clearSecureStorage(): Observable<void> {
    return defer(async () => {
      const store = await firstValueFrom(this.$secureStorage);
      await this.nativeStorage.removeItem(storageKeys.walletAddress);
      await store.clear();
    });
  }

  /** Stores the PIN when subscribed to, and fails when it can't be stored. */
  setPinCode(pin: string): Observable<string> {
    return defer(() => this.write(storageKeys.pinCode, pin)).pipe(
      tap(() => this.pinCodeStored.next()),
      map(() => pin),
    );
  }

  isPinCodeValid(pin: string): Observable<boolean> {
    return this.secret(storageKeys.pinCode).pipe(map((stored) => stored === pin));
  }

  hasOnboarded(): Observable<boolean> {
    return this.isStored(storageKeys.onBoardingStatus);
  }

  setOnBoardingStatus(): void {
    this.setFlag(storageKeys.onBoardingStatus);
  }

  getHasBackup(): Observable<boolean> {
    return this.isStored(storageKeys.hasBackup);
  }

  setHasBackup(): void {
    this.setFlag(storageKeys.hasBackup);
  }

  hasDevTools(): Observable<boolean> {
    return this.$devToolStorage.getOnce();
  }

  setHaveDevTools(hasDevTools = true): Observable<boolean> {
    return this.$devToolStorage.set(hasDevTools);
  }

  incrementNumberOfAppLaunch(): void {
    void this.$numberOfAppLaunch.update((launches) => Number(launches) + 1);
  }

  getBackups(): Observable<readonly BackupStatusRecord[]> {
    return this.$backup.getOnce();
  }

  /** Adds or replaces the backup status of one wallet and one kind of backup. */
  setBackup(
    date: number,
    address: string,
    isBackedUp: boolean,
    type: BackupStatusRecord['type'],
    email?: string,
  ): Observable<readonly BackupStatusRecord[]> {
    const record = { address, type, ...(email && { email }), date, isBackedUp };
    return defer(() =>
      this.$backup.update((records) => {
        const known = records.findIndex((each) => each.address === address && each.type === type);
        return known < 0 ? [...records, record] : records.with(known, record);
      }),
    );
  }

  private cell<T>(key: string, defaultValue: T): NativeStorageObservableCache<T> {
    return new NativeStorageObservableCache(this.nativeStorage, key, defaultValue);
  }

  private async readMnemonic(store: SecureStore): Promise<string | undefined> {
    const mnemonic = await readPhrase(store);
    if (mnemonic) return mnemonic;
    const legacy = phraseOfFirstVersion(await readSecret(store, storageKeys.mnemonicV1));
    if (legacy) {
      // The legacy record is kept, so nothing is lost if the copy fails.
      await firstValueFrom(this.setMnemonic(legacy)).catch((error: unknown) =>
        console.warn('Phrase not copied', error),
      );
      return legacy;
    }
    await this.assertNoWalletRecorded();
    return undefined;
  }

  /** Keeps a copy of the old phrase until the new one has been read back, since the app may be killed at any moment. */
  private async replaceMnemonic(mnemonic: string): Promise<void> {
    const store = await firstValueFrom(this.$secureStorage);
    const former = await firstValueFrom(withRetries(() => readSecret(store, storageKeys.mnemonic)));
    if (former) await this.write(storageKeys.formerMnemonic, former);
    await this.write(storageKeys.mnemonic, mnemonic);
    const stored = await readSecret(store, storageKeys.mnemonic).catch(() => undefined);
    if (stored !== mnemonic) {
      await (former ? store.set(storageKeys.mnemonic, former) : store.remove(storageKeys.mnemonic));
      throw new RefusedWriteError(storageKeys.mnemonic, new Error('It does not give back what was written'));
    }
    if (!former) return;
    await store.remove(storageKeys.formerMnemonic).catch(() => undefined);
    // The flag was about the old wallet, and would suppress the backup reminder for the new one.
    if (former !== mnemonic) await store.remove(storageKeys.hasBackup).catch(() => undefined);
  }

  private async holdsPhrase(store: SecureStore): Promise<boolean> {
    return !!((await readPhrase(store)) || (await readSecret(store, storageKeys.mnemonicV1)));
  }

  /** Throws if a wallet address is recorded: the keystore reports a lost key exactly like one that never existed. */
  private async assertNoWalletRecorded(): Promise<void> {
    try {
      await this.nativeStorage.getItem(storageKeys.walletAddress);
    } catch (error) {
      if (error instanceof AbsentKeyError) return;
      throw error;
    }
    throw new UnreadableStoreError();
  }

  /** Reads one secret. Emits undefined only if it is certainly absent, and fails if the store is unreadable. */
  private secret(key: string): Observable<string | undefined> {
    return this.$secureStorage.pipe(
      first(),
      switchMap((store) =>
        withRetries(async () => {
          const text = await readSecret(store, key);
          // A missing PIN lets the user set a new one, so rule out that the store just returns nothing for every key.
          if (!text && !(await this.holdsPhrase(store))) await this.assertNoWalletRecorded();
          return text;
        }),
      ),
    );
  }

  private isStored(key: string): Observable<boolean> {
    return this.secret(key).pipe(map((text) => !!text));
  }

  private setFlag(key: string): void {
    this.$secureStorage.pipe(first()).subscribe((store) => new SecureStorageObservableCache(store, key).set('true'));
  }

  private async write(key: string, text: string): Promise<void> {
    const store = await firstValueFrom(this.$secureStorage);
    try {
      await store.set(key, text);
    } catch {
      await this.certificateCache.clear().catch(() => undefined); // frees storage; the cache can be rebuilt
      await store.set(key, text).catch((error: unknown) => {
        throw new RefusedWriteError(key, error);
      });
    }
  }
}

async function readSecret(store: SecureStore, key: string): Promise<string | undefined> {
  return (await firstValueFrom(new SecureStorageObservableCache(store, key).get())) ?? undefined;
}

/** Falls back to the old phrase if the app was killed while it was being replaced. */
const readPhrase = async (store: SecureStore): Promise<string | undefined> =>
  (await readSecret(store, storageKeys.mnemonic)) || (await readSecret(store, storageKeys.formerMnemonic));

/** Adds a timeout and retries: a phone's keystore may fail for a moment, or never answer. */
const withRetries = <T>(read: () => Promise<T>): Observable<T> =>
  defer(() => from(read())).pipe(timeout(10_000), retry({ count: 2, delay: 300 }));

function phraseOfFirstVersion(record: string | undefined): string | undefined {
  try {
    const { signingKey } = JSON.parse(record ?? '') as { signingKey?: { mnemonic?: unknown } };
    return typeof signingKey?.mnemonic === 'string' ? signingKey.mnemonic : undefined;
  } catch {
    return undefined;
  }
}
