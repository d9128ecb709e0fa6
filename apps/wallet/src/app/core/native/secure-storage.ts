import { Injectable } from '@angular/core';
import { BiometricAuth } from '@aparajita/capacitor-biometric-auth';
import { SecureStorage as Keychain } from '@aparajita/capacitor-secure-storage';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { secureKeys } from '../../../config/storage-keys';
import { AbsentKeyError } from './absent-key';
import { phoneSettings } from './phone-settings';

/** An opened store of secret texts. */
export interface SecureStore {
  /** An absent key is null in a browser, and an `AbsentKeyError` on a phone. */
  get(key: string): Promise<string | null>;
  /** Whether a text is stored, even if the phone can't decrypt it now. */
  has(key: string): Promise<boolean>;
  set(key: string, text: string): Promise<void>;
  remove(key: string): Promise<void>;
  clear(): Promise<void>;
  /** Opens the phone's settings where the user can set a screen lock. */
  secureDevice(): Promise<void>;
}

/** The keychain or keystore, which holds the recovery phrase, the PIN and a flag. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneSecureStorage() : new BrowserSecureStorage()),
})
export abstract class SecureStorage {
  /** Fails with a `NoScreenLockError` when the phone has no screen lock to protect the store. */
  abstract create(namespace: string): Promise<SecureStore>;
}

export class NoScreenLockError extends Error {
  readonly secureDevice = () => phoneSettings.openSecurity();
}

/** Our Android plugin for the file of encrypted texts behind the secure store. */
const secretsOnDisk = registerPlugin<{
  /** Waits until the file is written, and rejects when the disk is full. */
  save(): Promise<void>;
  has(options: { prefixedKey: string }): Promise<{ isStored: boolean }>;
  /** Also removes a text that the keystore can't decrypt now. */
  remove(options: { prefixedKey: string }): Promise<void>;
}>('SecretsOnDisk');

const onDisk = async (key: string) => ({ prefixedKey: (await Keychain.getKeyPrefix()) + key });

class PhoneSecureStorage extends SecureStorage {
  async create(namespace: string): Promise<SecureStore> {
    // An iPhone's keychain protects its items without a passcode too.
    if (Capacitor.getPlatform() === 'android' && !(await BiometricAuth.checkBiometry()).deviceIsSecure) {
      throw new NoScreenLockError('The phone has no screen lock');
    }
    await Keychain.setKeyPrefix(`${namespace}_`);
    return new PhoneSecureStore();
  }
}

/** Identifies the most recent write of each key. Only that write may roll back. */
const latestWrites = new Map<string, symbol>();

class PhoneSecureStore implements SecureStore {
  readonly secureDevice = () => phoneSettings.openSecurity();

  async get(key: string): Promise<string> {
    const text = await Keychain.getItem(key);
    if (text !== null) return text;
    // A locked iPhone returns null for each key. Not checked on Android, which may lose one text for good and give out others.
    if (Capacitor.getPlatform() === 'ios' && (await this.has(key))) {
      throw new Error(`The keychain does not give out ${key}`);
    }
    throw new AbsentKeyError(key);
  }

  async has(key: string): Promise<boolean> {
    if (Capacitor.getPlatform() === 'ios') return (await Keychain.keys()).includes(key);
    // A failing Android keystore lists no keys, but the encrypted texts are still on the disk.
    return (await secretsOnDisk.has(await onDisk(key))).isStored;
  }

  async set(key: string, text: string): Promise<void> {
    const write = Symbol();
    latestWrites.set(key, write);
    // Read twice: Android also answers null when it could not read, and the rollback would then delete the old value.
    const before = await Keychain.getItem(key)
      .then((stored) => stored ?? Keychain.getItem(key))
      .catch(() => undefined);
    try {
      await Keychain.setItem(key, text);
      if (Capacitor.getPlatform() === 'android') await secretsOnDisk.save();
    } catch (error) {
      if (latestWrites.get(key) !== write) throw error; // a rollback would undo a newer write
      // Roll back: an iPhone has already deleted the old value, and Android returns the unsaved one until the app ends.
      if (before) await Keychain.setItem(key, before).catch(() => undefined);
      else if (before === null) await Keychain.removeItem(key).catch(() => undefined);
      throw error;
    }
  }

  async remove(key: string): Promise<void> {
    await Keychain.removeItem(key);
    if (Capacitor.getPlatform() === 'android') await secretsOnDisk.remove(await onDisk(key));
  }

  clear(): Promise<void> {
    return Keychain.clear();
  }
}

class BrowserSecureStorage extends SecureStorage {
  async create(): Promise<SecureStore> {
    return new MockBrowserSecureStorage();
  }
}

/** Stores the texts unencrypted in `localStorage`. Not safe for a real wallet, but a browser has nothing better. */
export class MockBrowserSecureStorage implements SecureStore {
  async get(key: string): Promise<string | null> {
    return localStorage.getItem(key);
  }

  async has(key: string): Promise<boolean> {
    return !!localStorage.getItem(key);
  }

  async set(key: string, text: string): Promise<void> {
    localStorage.setItem(key, text);
  }

  async remove(key: string): Promise<void> {
    localStorage.removeItem(key);
  }

  async clear(): Promise<void> {
    for (const key of secureKeys) localStorage.removeItem(key); // the native store shares `localStorage`
  }

  async secureDevice(): Promise<void> {
    // A browser has no such settings.
  }
}
