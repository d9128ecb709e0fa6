import { Injectable } from '@angular/core';
import { BiometricAuth } from '@aparajita/capacitor-biometric-auth';
import { SecureStorage as Keychain } from '@aparajita/capacitor-secure-storage';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { AndroidSettings, NativeSettings } from 'capacitor-native-settings';
import { AbsentKeyError } from './absent-key';

/** An opened store of secret texts. */
export interface SecureStore {
  /** An absent key is null in a browser, and an `AbsentKeyError` on a phone. */
  get(key: string): Promise<string | null>;
  set(key: string, text: string): Promise<void>;
  remove(key: string): Promise<void>;
  clear(): Promise<void>;
  /** Opens the phone's settings where the user can set a screen lock. */
  secureDevice(): Promise<void>;
}

/** Where the wallet's key, the PIN and the flags that go with them are kept. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneSecureStorage() : new BrowserSecureStorage()),
})
export abstract class SecureStorage {
  /** Fails with a `NoScreenLockError` when the phone has no screen lock to protect the store. */
  abstract create(namespace: string): Promise<SecureStore>;
}

export class NoScreenLockError extends Error {
  readonly secureDevice = openSecuritySettings;
}

/** Android's own: waits until the secure store's texts are on the disk, and fails when it is full. */
const secretsOnDisk = registerPlugin<{ save(): Promise<void> }>('SecretsOnDisk');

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

class PhoneSecureStore implements SecureStore {
  readonly secureDevice = openSecuritySettings;

  async get(key: string): Promise<string> {
    const text = await Keychain.getItem(key);
    if (text !== null) return text;
    // The keychain of a locked iPhone lists its items and answers null for each. Android lists keys without a text.
    if (Capacitor.getPlatform() === 'ios' && (await Keychain.keys()).includes(key)) {
      throw new Error(`The keychain does not give out ${key}`);
    }
    throw new AbsentKeyError(key);
  }

  async set(key: string, text: string): Promise<void> {
    const before = await Keychain.getItem(key).catch(() => undefined);
    try {
      await Keychain.setItem(key, text);
      if (Capacitor.getPlatform() === 'android') await secretsOnDisk.save();
    } catch (error) {
      // An iPhone has deleted the old text by now, and Android gives out the new one until the app ends.
      if (before) await Keychain.setItem(key, before).catch(() => undefined);
      else if (before === null) await Keychain.removeItem(key).catch(() => undefined);
      throw error;
    }
  }

  async remove(key: string): Promise<void> {
    await Keychain.removeItem(key);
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

/** Keeps the texts as they are in the local storage. A browser has nothing better, so it is no place for real things. */
export class MockBrowserSecureStorage implements SecureStore {
  async get(key: string): Promise<string | null> {
    return localStorage.getItem(key);
  }

  async set(key: string, text: string): Promise<void> {
    localStorage.setItem(key, text);
  }

  async remove(key: string): Promise<void> {
    localStorage.removeItem(key);
  }

  async clear(): Promise<void> {
    // Nothing: the developer tools clear the native storage too, and here both are one.
  }

  async secureDevice(): Promise<void> {
    // A browser has no such settings.
  }
}

async function openSecuritySettings(): Promise<void> {
  await NativeSettings.openAndroid({ option: AndroidSettings.Security });
}
