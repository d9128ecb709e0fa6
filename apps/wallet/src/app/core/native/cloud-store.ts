import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin, type PluginListenerHandle } from '@capacitor/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { NEVER, Observable, share } from 'rxjs';

export interface CloudChange {
  /** Somebody has signed in to another account, or out: what this iPhone has stored is gone. */
  isOtherAccount: boolean;
}

/**
 * The wallet's document in the user's iCloud, shared by all of the user's iPhones. Reads and writes go to the iPhone's
 * own copy, which syncs later. A new iPhone's copy is empty until the first download, which discards earlier writes.
 */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.getPlatform() === 'ios' ? new PhoneCloudStore() : new NoCloudStore()),
})
export abstract class CloudStore {
  /** The document was changed by another iPhone, a first download or another account. */
  abstract readonly $changed: Observable<CloudChange>;
  /** Undefined when nothing is stored. */
  abstract load(): Promise<unknown>;
  /** Merges the document into the stored one, or with `overwrite` replaces it. */
  abstract save(document: object, overwrite?: boolean): Promise<void>;
}

// ios/App/App/CloudStorePlugin.swift
interface CloudStorePlugin {
  load(): Promise<{ document?: unknown }>;
  save(options: { document: object; overwrite: boolean }): Promise<void>;
  /** Holds the events back until there is a listener. */
  addListener(event: 'changed', listener: (change: CloudChange) => void): Promise<PluginListenerHandle>;
}

const plugin = registerPlugin<CloudStorePlugin>('CloudStore');
const timeLimit = 10_000;

class PhoneCloudStore extends CloudStore {
  readonly $changed = new Observable<CloudChange>((subscriber) => {
    const listening = plugin.addListener('changed', (change) => subscriber.next(change));
    return () => void listening.then((listener) => listener.remove());
  }).pipe(share());

  async load(): Promise<unknown> {
    return (await withTimeout(timeLimit, plugin.load())).document ?? undefined;
  }

  save(document: object, overwrite = false): Promise<void> {
    return withTimeout(timeLimit, plugin.save({ document, overwrite }));
  }
}

class NoCloudStore extends CloudStore {
  readonly $changed = NEVER;

  async load(): Promise<undefined> {
    return undefined;
  }

  async save(): Promise<void> {
    throw new Error('Only an iPhone has iCloud');
  }
}
