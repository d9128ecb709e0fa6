import type { ICore } from '@walletconnect/types';
import { runInQueue, withTimeout } from '@zerlin/zerlinjs/promise';
import { UnreachableError } from '@zerlin/zerlinjs/unreachable';
import { entries, promisifyRequest } from 'idb-keyval';
import { safeJsonParse, safeJsonStringify } from './safe-json';

type KeyValueStorage = ICore['storage'];

/** In ms. IndexedDB may also give no answer at all. */
const storeTimeout = 3000;

/**
 * Keeps the sessions of WalletConnect 2, with their keys, where the library's own storage does. That one waits for ever
 * if IndexedDB fails, and takes the session of version 1 out of localStorage.
 */
export class SessionStore implements KeyValueStorage {
  private database = open(window);
  private readonly frame = Object.assign(document.createElement('iframe'), { hidden: true });
  private canWrite = true;
  /** IndexedDB gives no answer. The library, which would wait for each write, then goes on at once. */
  private isSilent = false;
  private readonly items = this.readAll();
  private readonly unsaved = new Set<string>();
  private nextWrite?: Promise<void>;

  async getItem<Value>(key: string): Promise<Value | undefined> {
    const text = (await this.items).get(nameOf(key)) ?? localStorage.getItem(key); // where the library kept it until 2023
    return text === null ? undefined : ((safeJsonParse(text) ?? undefined) as Value | undefined);
  }

  /**
   * What changes at the same time is stored in one transaction: the app can be closed at any moment, and a session is of no
   * use without its key. What IndexedDB refuses is kept in memory, and written again with the next change.
   */
  async setItem(key: string, value: unknown): Promise<void> {
    const items = await this.items;
    items.set(nameOf(key), safeJsonStringify(value));
    if (!this.canWrite) return;
    this.unsaved.add(key);
    this.nextWrite ??= runInQueue(this, () => this.write(items));
    if (!this.isSilent) await this.nextWrite;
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

  private async write(items: Map<string, string>): Promise<void> {
    this.nextWrite = undefined;
    const keys = [...this.unsaved];
    this.unsaved.clear();
    try {
      await this.use('readwrite', (store) => {
        // Only now, as a late transaction must not bring back what has been replaced since.
        for (const name of keys.map(nameOf)) store.put(items.get(name), name);
        return promisifyRequest(store.transaction);
      });
      for (const key of keys) localStorage.removeItem(key);
      this.isSilent = false;
    } catch (error) {
      console.warn('[WCV2] IndexedDB does not take the sessions', error);
      for (const key of keys) this.unsaved.add(key);
      this.isSilent = error instanceof UnreachableError;
    }
  }

  private async readAll(): Promise<Map<string, string>> {
    try {
      return new Map(await entries<string, string>((mode, read) => this.use(mode, read)));
    } catch (error) {
      console.warn('[WCV2] IndexedDB does not give the sessions', error);
      this.canWrite = false; // it would replace sessions that are only unreadable for now
      return new Map();
    }
  }

  /**
   * Tries again by a new connection. While the app is in the background, an iPhone can end the process that holds the
   * database. It then refuses it to this page until the next start, but not to a frame that is new.
   */
  private async use<Result>(
    mode: IDBTransactionMode,
    transact: (store: IDBObjectStore) => Result | PromiseLike<Result>,
  ): Promise<Result> {
    const attempt = async () =>
      transact((await this.database).transaction('keyvaluestorage', mode).objectStore('keyvaluestorage'));
    return withTimeout(storeTimeout, attempt()).catch((error: unknown) => {
      // A frame that is added again starts anew, which aborts its writes. On a slow phone they would still succeed.
      if (!(error instanceof UnreachableError)) document.body.append(this.frame);
      this.database = open(this.frame.contentWindow ?? window);
      return withTimeout(storeTimeout, attempt());
    });
  }
}

async function open(page: Window): Promise<IDBDatabase> {
  const request = page.indexedDB.open('WALLET_CONNECT_V2_INDEXED_DB');
  request.onupgradeneeded = () => request.result.createObjectStore('keyvaluestorage');
  return promisifyRequest(request);
}

/** The library's own storage keeps `wc@2:core:0.3//keychain` as `wc@2:core:0.3:keychain`. */
const nameOf = (key: string): string => key.replace('//', ':');
