import { Injectable, inject } from '@angular/core';
import type { Store, StoreNamespace } from '@zerlin/zerlinjs';
import * as v from 'valibot';
import { storageKeys } from '../../../config/storage-keys';
import { StorageService } from '../platform/storage.service';

/**
 * In characters. The whole store may hold five million characters in a browser, and four million bytes on an iPhone.
 */
const SIZE = 2_000_000;

const tooLarge: (typeof StoreNamespace)['tooLarge'] = 'too-large';

/**
 * The persistent cache of the certificate SDK. Its size is limited so that it never uses up the storage that the
 * recovery phrase needs: the oldest entries are evicted first.
 */
@Injectable({ providedIn: 'root' })
export class CertificateCache implements Store {
  private readonly storage = inject(StorageService).nativeStorage;
  /** The length of each entry by its key, the oldest first. */
  private lengths?: Promise<Map<string, number>>;
  /** Set when the wallet is replaced: reads of the former one may still be under way. */
  private owner?: string;
  private saving?: ReturnType<typeof setTimeout>;

  async hasItem(key: string): Promise<boolean> {
    return (await this.entries()).has(key);
  }

  getStoreItem(key: string): Promise<unknown> {
    return this.storage.getItem(key);
  }

  async setStoreItem(key: string, value: unknown): Promise<void> {
    const lengths = await this.entries();
    const length = lengthOf(key, value);
    lengths.delete(key);
    const dropped = evictOldest(lengths, SIZE - length);
    await Promise.all(dropped.map((old) => this.storage.removeItem(old)));
    if (length > SIZE || (this.owner && !isOf(this.owner, key))) return;
    try {
      await this.storage.setItem(key, value);
    } catch (error) {
      await this.storage.removeItem(key); // the old value would otherwise stay without counting towards the size
      throw error;
    }
    lengths.set(key, length);
    this.saveSoon(lengths);
  }

  /** For "Try again": lets the SDK ask again for documents that were too large. Otherwise it does so after a day. */
  async forgetTooLarge(): Promise<void> {
    const lengths = await this.entries();
    for (const key of [...lengths.keys()].filter((key) => key.includes(`/${tooLarge}/`))) {
      lengths.delete(key);
      this.storage.removeItem(key).catch(() => undefined);
    }
  }

  /** With an `owner`, keeps the entries of that wallet, and from then on takes none of others. */
  async clear(owner?: string): Promise<void> {
    this.owner = owner ?? this.owner;
    const keys = (await this.storage.keys()).filter((key) => isEntry(key) && !(owner && isOf(owner, key)));
    await Promise.all([...keys, storageKeys.certificateCache].map((key) => this.storage.removeItem(key)));
    const lengths = await this.entries();
    for (const key of keys) lengths.delete(key);
  }

  private entries(): Promise<Map<string, number>> {
    this.lengths ??= this.load().catch(() => new Map());
    return this.lengths;
  }

  /** Measures entries that the last run did not get to record in the index, or all if the index is damaged. */
  private async load(): Promise<Map<string, number>> {
    const index = await this.storage.getItem<unknown>(storageKeys.certificateCache).catch(() => undefined);
    const indexed = new Map(v.is(Index, index) ? index : []);
    const stored = new Set((await this.storage.keys()).filter(isEntry));
    const lengths = new Map([...indexed].filter(([key]) => stored.has(key)));
    for (const key of stored) {
      if (lengths.has(key)) continue;
      const value = await this.storage.getItem(key).catch(() => undefined);
      if (value === undefined) await this.storage.removeItem(key);
      else lengths.set(key, lengthOf(key, value));
    }
    return lengths;
  }

  private saveSoon(lengths: Map<string, number>): void {
    this.saving ??= setTimeout(() => {
      this.saving = undefined;
      this.storage.setItem(storageKeys.certificateCache, [...lengths]).catch(() => undefined);
    }, 1000);
  }
}

const Index = v.array(v.tuple([v.string(), v.number()]));

const lengthOf = (key: string, value: unknown): number => key.length + JSON.stringify(value).length;

/** The SDK's keys begin with a wallet's address; no other key does. */
const isEntry = (key: string): boolean => /^0x[0-9a-f]{40}\//i.test(key);

const isOf = (address: string, key: string): boolean => key.startsWith(`${address}/`);

/** Removes the oldest entries from `lengths` until the rest fits into `size`, and returns their keys. */
function evictOldest(lengths: Map<string, number>, size: number): string[] {
  let total = [...lengths.values()].reduce((sum, length) => sum + length, 0);
  const dropped: string[] = [];
  for (const [key, length] of lengths) {
    if (total <= size) break;
    lengths.delete(key);
    dropped.push(key);
    total -= length;
  }
  return dropped;
}
