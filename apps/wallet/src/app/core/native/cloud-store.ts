import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { withTimeout } from '../helpers/with-timeout';

/** The wallet's document in the user's iCloud, shared by all of the user's iPhones. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneCloudStore() : new BrowserCloudStore()),
})
export abstract class CloudStore {
  /** Undefined when nothing is stored. */
  abstract load(): Promise<unknown>;
  /** Merges the document into the stored one, or with `overwrite` replaces it. */
  abstract save(document: object, overwrite?: boolean): Promise<void>;
}

// ios/App/App/CloudStorePlugin.swift
interface CloudStorePlugin {
  load(): Promise<{ document?: unknown }>;
  save(options: { document: object; overwrite: boolean }): Promise<void>;
}

const plugin = registerPlugin<CloudStorePlugin>('CloudStore');
const timeLimit = 10_000;

class PhoneCloudStore extends CloudStore {
  async load(): Promise<unknown> {
    return (await withTimeout(timeLimit, plugin.load())).document ?? undefined;
  }

  save(document: object, overwrite = false): Promise<void> {
    return withTimeout(timeLimit, plugin.save({ document, overwrite }));
  }
}

class BrowserCloudStore extends CloudStore {
  async load(): Promise<undefined> {
    return undefined;
  }

  async save(): Promise<void> {
    throw new Error('A browser has no iCloud');
  }
}
