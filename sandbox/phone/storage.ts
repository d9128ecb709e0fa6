import type { NativePlugins } from './plugins.ts';

/**
 * A phone's persistent storage. A test may change it: `phone.memory.secrets.clear()` simulates a keystore that lost
 * its keys.
 */
export class PhoneMemory {
  /** The keychain or keystore. */
  readonly secrets = new Map<string, string>();
  readonly preferences = new Map<string, string>();
  /** The app's document in the user's iCloud. */
  readonly iCloud = new Map<string, unknown>();
  /** The app's cached files by their address, in base64. */
  readonly files = new Map<string, string>();
  /** The scopes whose boxes the user leaves unticked on Google's consent page. */
  untickedScopes: readonly string[] = [];
  /** What the last sign-in to Google gave, until the user is signed out. */
  googleToken?: string;
}

/** An iPhone loads nothing else. The sandbox's servers speak only "http:". */
export function overHttps(url: string): string {
  if (!url.startsWith('https:')) throw new Error('The policy requires the use of a secure connection.');
  return url.replace('https:', 'http:');
}

/** Plugins for secure storage, preferences and biometrics. The phone has a screen lock but no biometrics enrolled. */
export const storagePlugins = ({ files, secrets, preferences }: PhoneMemory): NativePlugins => ({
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
    has: ({ prefixedKey }) => ({ isStored: secrets.has(prefixedKey) }),
    remove: ({ prefixedKey }) => void secrets.delete(prefixedKey),
  },
  PreferencesOnDisk: {
    save: () => undefined,
  },
  Preferences: {
    get: ({ key }) => ({ value: preferences.get(key) ?? null }),
    set: ({ key, value }) => void preferences.set(key, value),
    remove: ({ key }) => void preferences.delete(key),
    keys: () => ({ keys: [...preferences.keys()] }),
    clear: () => preferences.clear(),
  },
  Filesystem: {
    writeFile: ({ path, directory, data }) => {
      const uri = `file:///${directory}/${path}`;
      files.set(uri, data);
      return { uri };
    },
    downloadFile: async ({ url, path, directory }) => {
      const reply = await fetch(overHttps(url).replace('#', '%23')); // as the plugin writes it
      if (!reply.ok) throw Object.assign(new Error(`Error downloading file: ${url}`), { code: 'DOWNLOAD' });
      const { href } = new URL(path, `file:///${directory}/`);
      files.set(href, Buffer.from(await reply.arrayBuffer()).toString('base64'));
      return { path: href };
    },
    rmdir: ({ path, directory }) => {
      const inside = [...files.keys()].filter((file) => file.startsWith(`file:///${directory}/${path}/`));
      if (!inside.length) throw new Error('There is no such folder');
      for (const file of inside) files.delete(file);
    },
  },
  BiometricAuthNative: {
    checkBiometry: () => ({ isAvailable: false, biometryType: 0, biometryTypes: [], deviceIsSecure: true }),
    internalAuthenticate: () => {
      throw Object.assign(new Error('Nothing is enrolled'), { code: 'biometryNotEnrolled' });
    },
  },
  PhoneSettings: {
    openApp: () => undefined,
    openSecurity: () => undefined,
  },
});
