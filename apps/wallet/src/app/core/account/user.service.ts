import { Injectable, inject } from '@angular/core';
import { Subject, defer, first, map, switchMap, type Observable } from 'rxjs';
import * as v from 'valibot';
import { ChainType, getChainTypeFromNetwork } from '../../../config/chain-types';
import { markerKeys, secureKeys, storageKeys } from '../../../config/storage-keys';
import { environment } from '../../../environments/environment';
import { NativeStorageObservableCache, SecureStorageObservableCache } from '../platform/observable-cache-storage';
import { StorageService } from '../platform/storage.service';
import { addressOfPhrase } from './address-of-phrase';
import { loadPhraseCheck, normalizePhrase } from './phrase-check';
import { PhraseStore } from './phrase-store';
import { PinStore } from './pin-store';
import { SecretStore } from './secret-store';
import { UnreadableStoreError } from './store-errors';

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

const BackupStatusRecords = v.array(
  v.looseObject({ address: v.string(), type: v.string(), date: v.number(), isBackedUp: v.boolean() }),
);
/** Older versions stored flags and numbers as text. */
const Flag = v.union([v.boolean(), v.picklist(['true', 'false'])]);
const Count = v.union([v.number(), v.pipe(v.string(), v.digits())]);

/**
 * The user's stored state: the recovery phrase, the PIN and a flag in the secure store, the rest in the native
 * store. Reads and writes of secrets wait until `initSecureStorage` has opened the secure store.
 */
@Injectable({ providedIn: 'root' })
export class UserService {
  private readonly nativeStorage = inject(StorageService).nativeStorage;
  private readonly phrase = inject(PhraseStore);
  private readonly pin = inject(PinStore);
  private readonly secrets = inject(SecretStore);
  private readonly pinCodeStored = new Subject<void>();

  /** Emits a new store each time it is opened: at the start and after each resume. */
  readonly $secureStorage = this.secrets.$opened;
  hasFakeLoggedIn = false;

  readonly $chainType = this.cell<ChainType>(
    storageKeys.userChainType,
    getChainTypeFromNetwork(environment.network) ?? ChainType.mainnet,
    v.enum(ChainType),
  );
  /** Whether the lists show the certificates of the test networks, in place of the real ones. */
  readonly $isTestMode = defer(() => this.$chainType.get()).pipe(map((type) => type === ChainType.testnet));
  readonly hasAgreePrivacyPolicy = this.cell(storageKeys.privacyPolicyStatus, false, Flag);
  readonly $devToolStorage = this.cell(storageKeys.hasDevTools, false, Flag);
  readonly $numberOfAppLaunch = this.cell(storageKeys.numberOfAppLaunch, 0, Count);
  readonly $backup = this.cell<readonly BackupStatusRecord[]>(storageKeys.hasBackupStatusKey, [], BackupStatusRecords);

  readonly hasPinCode = defer(() => this.pin.read()).pipe(map((pin) => !!pin));
  readonly $pinCodeStored = this.pinCodeStored.asObservable();

  /** Rejects with an `UnavailableStoreError`, or a `NoScreenLockError` on Android without a screen lock. */
  initSecureStorage(): Promise<void> {
    return this.secrets.open();
  }

  /**
   * The recovery phrase, each time that the store is opened; undefined when there never was one. Fails when the store
   * can't be read.
   */
  getMnemonic(): Observable<string | undefined> {
    return this.$secureStorage.pipe(
      switchMap(() => this.phrase.read()),
      map((phrase) => phrase && normalizePhrase(phrase)),
    );
  }

  /** Replaces the phrase: emits once the new one is stored, else fails, also for an invalid phrase. */
  setMnemonic(mnemonic: string): Observable<true> {
    return defer(async () => {
      const isValid = await loadPhraseCheck();
      if (!isValid(mnemonic)) throw new Error('no possible to save mnemonic not valid');
      await this.phrase.replace(mnemonic);
      return true as const;
    });
  }

  /** Whether these words open the stored wallet. Fails when the stored phrase can't be read. */
  isMnemonicStored(words: string): Observable<boolean> {
    return defer(async () => {
      const stored = await this.phrase.read();
      if (!stored) throw new UnreadableStoreError(storageKeys.mnemonic);
      return (await addressOfPhrase(words)) === (await addressOfPhrase(stored));
    });
  }

  /** The address of the wallet that was opened last; undefined also when it can't be read. */
  rememberedWallet(): Promise<string | undefined> {
    return this.phrase.rememberedAddress().catch(() => undefined);
  }

  getEncryptedMnemonic(): Observable<string> {
    return this.getMnemonic().pipe(
      switchMap(async (mnemonic) => {
        if (!mnemonic) throw new Error('There is no recovery phrase to encrypt');
        const { encryptWithPassphrase } = await import('../helpers/passphrase-cipher');
        return encryptWithPassphrase(mnemonic, environment.backupSecret);
      }),
    );
  }

  /** Undefined when the text is damaged. Rejects when the cipher can't be loaded. */
  async decryptMnemonic(encrypted: string): Promise<string | undefined> {
    const { decryptWithPassphrase } = await import('../helpers/passphrase-cipher');
    try {
      return normalizePhrase(decryptWithPassphrase(encrypted, environment.backupSecret));
    } catch {
      return undefined;
    }
  }

  /** Deletes the phrase, the PIN, the flags, and the stored certificates. */
  clearSecureStorage(): Observable<void> {
    return defer(async () => {
      // The phrase goes first: without the PIN or its marker, anybody could choose a new PIN and see the phrase.
      await this.phrase.remove();
      for (const key of secureKeys) await this.secrets.remove(key); // `clear` leaves what an Android can't decrypt now
      await this.secrets.clear();
      const { pendingNftsCopy, lastCollection, lastTestCollection } = storageKeys;
      const keys = [...markerKeys, pendingNftsCopy, lastCollection, lastTestCollection];
      for (const key of keys) await this.nativeStorage.removeItem(key);
    });
  }

  /**
   * Stores the PIN when subscribed to. If that fails, the old PIN still holds. One that can't be read is replaced only
   * for an owner who has given the recovery phrase.
   */
  setPinCode(pin: string, hasGivenPhrase = false): Observable<string> {
    return defer(async () => {
      await this.pin.replace(pin, hasGivenPhrase);
      this.pinCodeStored.next();
      return pin;
    });
  }

  /** Lets the user choose a PIN in place of a lost one. Only for somebody who brings the phrase back. */
  forgetPinCode(): Promise<void> {
    return this.nativeStorage.removeItem(storageKeys.hasPinCode);
  }

  isPinCodeValid(pin: string): Observable<boolean> {
    return defer(() => this.pin.read()).pipe(map((stored) => stored === pin));
  }

  hasOnboarded(): Observable<boolean> {
    const key = storageKeys.onBoardingStatus;
    const read = async (): Promise<boolean> => {
      const flag = await this.secrets.get(key);
      if (!flag) await this.phrase.lookUp(); // throws if the store just returns nothing for every key
      return !!flag;
    };
    return defer(() => this.secrets.reading(key, read));
  }

  setOnBoardingStatus(): void {
    this.$secureStorage
      .pipe(first())
      .subscribe((store) => new SecureStorageObservableCache(store, storageKeys.onBoardingStatus).set('true'));
  }

  hasDevTools(): Observable<boolean> {
    return this.$devToolStorage.getOnce();
  }

  setHaveDevTools(hasDevTools = true): Observable<boolean> {
    return this.$devToolStorage.set(hasDevTools);
  }

  /** False if the native store can't keep the new count. Other values that were written lately are lost then, too. */
  async incrementNumberOfAppLaunch(): Promise<boolean> {
    const launches = await this.$numberOfAppLaunch.update((launches) => Number(launches) + 1);
    try {
      await this.nativeStorage.setItem(storageKeys.numberOfAppLaunch, launches); // the cell hides a failed write
      await this.nativeStorage.flush();
      return true;
    } catch {
      return false;
    }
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

  private cell<T>(key: string, defaultValue: T, form: v.GenericSchema): NativeStorageObservableCache<T> {
    return new NativeStorageObservableCache(this.nativeStorage, key, defaultValue, form);
  }
}
