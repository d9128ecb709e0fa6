import { cloudPlugins } from './clouds.ts';
import { overHttps, storagePlugins, type PhoneMemory } from './storage.ts';

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each method types its own options
type NativeMethod = (options: any) => unknown;

/** Fake native plugins by name, each with its methods. A method that throws rejects the call. */
export type NativePlugins = Record<string, Record<string, NativeMethod>>;

/** Fires a plugin's event in the page. */
export type Tell = (plugin: string, event: string, value?: unknown) => Promise<void>;

/** The app's own plugins that this phone lacks. A call of one fails there. */
export const missingPlugins = {
  android: ['CloudStore'],
  iphone: ['PhoneSettings', 'PreferencesOnDisk', 'ScreenPictures', 'SecretsOnDisk'],
};

/** The default plugins of a working phone. */
export const workingPlugins = (memory: PhoneMemory): NativePlugins => ({
  ...storagePlugins(memory),
  ...cloudPlugins(memory),
  App: {
    getInfo: () => ({ id: 'com.zerlin.wallet', name: 'Norelle', version: '2.316.0', build: '2316000' }),
    minimizeApp: () => undefined,
  },
  AppLauncher: {
    canOpenUrl: () => ({ value: false }),
    openUrl: () => ({ completed: true }),
  },
  BranchDeepLinks: {
    getLatestReferringParams: () => ({ referringParams: { '+clicked_branch_link': false } }),
  },
  CapacitorHttp: {
    get: async ({ url }: { url: string }) => {
      const { status, headers } = await fetch(url);
      return { status, headers: Object.fromEntries(headers) };
    },
    request: async ({ url, method }: { url: string; method: string }) => {
      const reply = await fetch(overHttps(url), { method });
      return { status: reply.status, headers: Object.fromEntries(reply.headers), url: reply.url };
    },
  },
  Clipboard: {
    write: () => undefined,
  },
  Device: {
    getInfo: () => ({ model: 'Pixel 7' }),
  },
  Haptics: {
    vibrate: () => undefined,
    // Ionic calls these while a finger is on the buttons of an alert on an iPhone.
    selectionStart: () => undefined,
    selectionChanged: () => undefined,
    selectionEnd: () => undefined,
  },
  InAppBrowser: {
    openInWebView: () => undefined,
  },
  ScreenPictures: {
    forbid: () => undefined,
    allow: () => undefined,
  },
  Share: {
    share: ({ files = [] }: { files?: string[] }) => {
      if (!files.every((file) => memory.files.has(file))) throw new Error('There is no such file');
      return { activityType: '' };
    },
  },
  SplashScreen: {
    hide: () => undefined,
  },
  TextZoom: {
    getPreferred: () => ({ value: 1 }),
    set: () => undefined,
  },
});
