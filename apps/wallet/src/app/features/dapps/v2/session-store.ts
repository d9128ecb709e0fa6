import type { ICore } from '@walletconnect/types';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { UnreachableError } from '@zerlin/zerlinjs/unreachable';
import { createStore, entries, setMany } from 'idb-keyval';
import { safeJsonParse, safeJsonStringify } from './safe-json';

type KeyValueStorage = ICore['storage'];

/** In ms. IndexedDB may also give no answer at all. */
const storeTimeout = 3000;

/**
 * Keeps the sessions of WalletConnect 2, with their keys, where the library's own storage does. That one waits for ever
 * if IndexedDB fails, and takes the session of version 1 out of localStorage.
 */
export class SessionStore implements KeyValueStorage {
  private database = connect();
  private canWrite = true;
  private readonly items = this.readAll();
  private readonly unsaved = new Set<string>();

  async getItem<Value>(key: string): Promise<Value | undefined> {
    const text = (await this.items).get(nameOf(key)) ?? localStorage.getItem(key); // where the library kept it until 2023
    return text === null ? undefined : ((safeJsonParse(text) ?? undefined) as Value | undefined);
  }

  /** What IndexedDB refuses is kept in memory, and written again with the next change. */
  async setItem(key: string, value: unknown): Promise<void> {
    const items = await this.items;
    items.set(nameOf(key), safeJsonStringify(value));
    if (!this.canWrite) return;

    // All in one transaction: a session is of no use without its key.
    const names = [...this.unsaved.add(nameOf(key))];
    this.unsaved.clear();
    const write = (): Promise<void> => {
      const changes = names.map((name): [string, unknown] => [name, items.get(name)]);
      return withTimeout(storeTimeout, setMany(changes, this.database));
    };
    try {
      await write().catch(() => {
        this.database = connect(); // an iPhone loses the connection while the app is in the background
        return write();
      });
      localStorage.removeItem(key);
    } catch (error) {
      console.warn('[WCV2] IndexedDB does not take the sessions', error);
      for (const name of names) this.unsaved.add(name);
      if (error instanceof UnreachableError) this.canWrite = false; // the library would wait for each write
    }
  }

  /** The library reads null as absent. */
  async removeItem(key: string): Promise<void> {
    await this.setItem(key, null);
  }

  async getKeys(): Promise<string[]> {
    return [...(await this.items).keys()];
  }

  async getEntries<Value>(): Promise<[string, Value][]> {
    return [...(await this.items)].map(([name, text]) => [name, safeJsonParse(text) as Value]);
  }

  private async readAll(): Promise<Map<string, string>> {
    try {
      return new Map(await withTimeout(storeTimeout, entries<string, string>(this.database)));
    } catch (error) {
      console.warn('[WCV2] IndexedDB does not give the sessions', error);
      this.canWrite = false; // it would replace sessions that are only unreadable for now
      return new Map();
    }
  }
}

const connect = () => createStore('WALLET_CONNECT_V2_INDEXED_DB', 'keyvaluestorage');

/** The library's own storage keeps `wc@2:core:0.3//keychain` as `wc@2:core:0.3:keychain`. */
const nameOf = (key: string): string => key.replace('//', ':');
