import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { withTimeout } from '../helpers/with-timeout';

/** What the wallet keeps in the user's iCloud: one document, the same on all phones of the user. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneCloudStore() : new BrowserCloudStore()),
})
export abstract class CloudStore {
  /** Undefined when nothing is stored. */
  abstract load(): Promise<unknown>;
  /** Adds to what is stored, or puts the document in its place. */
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
