import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Preferences } from '@capacitor/preferences';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { AbsentKeyError } from './absent-key';

/** The phone's plain store: JSON values by key. Nothing secret goes here. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneNativeStorage() : new MockBrowserNativeStorage()),
})
export abstract class NativeStorage {
  /** Rejects with an `AbsentKeyError` when nothing is stored. The value is not checked against `T`. */
  abstract getItem<T>(key: string): Promise<T>;
  abstract setItem<T>(key: string, value: T): Promise<T>;
  abstract removeItem(key: string): Promise<void>;
  abstract keys(): Promise<string[]>;

  /** Rejects if what was written is not on disk, so that the next start would find older values. */
  async flush(): Promise<void> {
    // A browser's `setItem` has failed already, and an iPhone can't tell.
  }
}

const storeTimeout = 10_000;

/** Our Android plugin: waits until the preferences are flushed to disk, and rejects when the disk is full. */
const preferencesOnDisk = registerPlugin<{ save(): Promise<void> }>('PreferencesOnDisk');

class PhoneNativeStorage extends NativeStorage {
  async getItem<T>(key: string): Promise<T> {
    const { value } = await withTimeout(storeTimeout, Preferences.get({ key }));
    if (!value) throw new AbsentKeyError(key);
    return JSON.parse(value) as T;
  }

  async setItem<T>(key: string, value: T): Promise<T> {
    await withTimeout(storeTimeout, Preferences.set({ key, value: JSON.stringify(value) }));
    return value;
  }

  removeItem(key: string): Promise<void> {
    return withTimeout(storeTimeout, Preferences.remove({ key }));
  }

  async keys(): Promise<string[]> {
    return (await withTimeout(storeTimeout, Preferences.keys())).keys;
  }

  override async flush(): Promise<void> {
    if (Capacitor.getPlatform() === 'android') await withTimeout(storeTimeout, preferencesOnDisk.save());
  }
}

/** Shares `localStorage` with the browser's secure store, so `keys` lists the secrets too. */
export class MockBrowserNativeStorage extends NativeStorage {
  async getItem<T>(key: string): Promise<T> {
    const value = localStorage.getItem(key);
    if (!value) throw new AbsentKeyError(key);
    return JSON.parse(value) as T;
  }

  async setItem<T>(key: string, value: T): Promise<T> {
    localStorage.setItem(key, JSON.stringify(value));
    return value;
  }

  async removeItem(key: string): Promise<void> {
    localStorage.removeItem(key);
  }

  async keys(): Promise<string[]> {
    return Object.keys(localStorage);
  }
}
