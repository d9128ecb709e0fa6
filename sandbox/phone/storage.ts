import type { NativePlugins } from './plugins.ts';

/**
 * What a phone keeps while the app is closed. A story may take things away: `phone.memory.secrets.clear()` is a phone
 * whose keystore lost its keys.
 */
export class PhoneMemory {
  /** The keychain or keystore. */
  readonly secrets = new Map<string, string>();
  readonly preferences = new Map<string, string>();
  /** What the app keeps in the user's iCloud: another phone of the same user has it too. */
  readonly iCloud = new Map<string, unknown>();
  /** To the user's Google account. */
  isSignedIn = false;
}

/** The secure store and the plain one, on a phone that has a screen lock and no biometrics set up. */
export const storagePlugins = ({ secrets, preferences }: PhoneMemory): NativePlugins => ({
  SecureStorage: {
    setSynchronizeKeychain: () => undefined,
    internalGetItem: ({ prefixedKey }) => ({ data: secrets.get(prefixedKey) ?? null }),
    internalSetItem: ({ prefixedKey, data }) => void secrets.set(prefixedKey, data),
    internalRemoveItem: ({ prefixedKey }) => ({ success: secrets.delete(prefixedKey) }),
    internalGetPrefixedKeys: ({ prefix }) => ({ keys: [...secrets.keys()].filter((key) => key.startsWith(prefix)) }),
    internalClearItemsWithPrefix: ({ prefix }) => {
      for (const key of secrets.keys()) if (key.startsWith(prefix)) secrets.delete(key);
    },
  },
  SecretsOnDisk: {
    save: () => undefined,
  },
  Preferences: {
    get: ({ key }) => ({ value: preferences.get(key) ?? null }),
    set: ({ key, value }) => void preferences.set(key, value),
    remove: ({ key }) => void preferences.delete(key),
    keys: () => ({ keys: [...preferences.keys()] }),
    clear: () => preferences.clear(),
  },
  BiometricAuthNative: {
    checkBiometry: () => ({ isAvailable: false, biometryType: 0, biometryTypes: [], deviceIsSecure: true }),
    internalAuthenticate: () => {
      throw Object.assign(new Error('Nothing is enrolled'), { code: 'biometryNotEnrolled' });
    },
  },
  NativeSettings: {
    openAndroid: () => ({ status: true }),
    openIOS: () => ({ status: true }),
  },
});
