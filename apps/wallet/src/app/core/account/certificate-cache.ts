import { Injectable, inject } from '@angular/core';
import type { Store, StoreNamespace } from '@zerlin/zerlinjs';
import { isAddress } from '@zerlin/zerlinjs/addresses';
import * as v from 'valibot';
import { storageKeys } from '../../../config/storage-keys';
import { pack, unpack } from '../helpers/packed-json';
import { StorageService } from '../platform/storage.service';

/**
 * Bytes reserved for each kind of entry, so that products and messages push out neither each other nor the brands'
 * identities. A full room may use what the others leave free, until they need it. The whole store may hold five million
 * characters in a browser, and four million bytes on an iPhone.
 */
const rooms = { contents: 1_600_000, messages: 700_000, others: 700_000 };

/** In characters. Packing a longer entry, which a stranger can send, would freeze the page. */
const longestEntry = 2_000_000;
/** Characters per packed byte. A text that unpacks to more is not kept in memory. Honest ones have about five. */
const densest = 10;

/** Days after which an unused entry makes room for others. */
const longestDisuse = 30;
/** In days. The index records a use only if the last recorded one is at least this old. */
const usePrecision = 7;

/** Milliseconds. The index is long, and is completed at the next start if it could not be saved. */
const saveDelay = 10_000;

const tooLarge: (typeof StoreNamespace)['tooLarge'] = 'too-large';

interface Entry {
  room: keyof typeof rooms;
  size: number;
  /** Days since 1970. */
  usedOn: number;
  /** The value as JSON. Kept in memory only if many products and messages share it, as they do a brand's identity. */
  text?: string;
}

/**
 * The persistent cache of the certificate SDK. Its size is limited so that it never uses up the storage that the
 * recovery phrase needs. Once it is full, new entries hardly ever replace others, so that each start misses the same
 * few and not all.
 */
@Injectable({ providedIn: 'root' })
export class CertificateCache implements Store {
  private readonly storage = inject(StorageService).nativeStorage;
  private loading?: Promise<Map<string, Entry>>;
  /** Set when the wallet is replaced: reads of the former one may still be under way. */
  private owner?: string;
  private saving?: ReturnType<typeof setTimeout>;

  async hasItem(key: string): Promise<boolean> {
    return (await this.entries()).has(key);
  }

  async getStoreItem(key: string): Promise<unknown> {
    const entry = (await this.entries()).get(key);
    if (!entry) return undefined;
    if (today() >= entry.usedOn + usePrecision) {
      entry.usedOn = today();
      this.saveSoon();
    }
    if (entry.text) return JSON.parse(entry.text);
    const value = await unpack(await this.storage.getItem(key));
    entry.text = textToKeep(key, JSON.stringify(value), entry.size);
    return value;
  }

  async setStoreItem(key: string, value: unknown): Promise<void> {
    const text = JSON.stringify(value);
    const former = await this.getStoreItem(key).catch(() => undefined);
    if (JSON.stringify(former) === text) return;
    const entries = await this.entries();
    const packed = text.length > longestEntry ? undefined : await pack(value);
    const size = packed === undefined ? Infinity : sizeOf(key, packed);

    entries.delete(key);
    const leaving = this.owner && !isOf(this.owner, key) ? undefined : findRoom(entries, key, size);
    if (!leaving) return this.remove(entries, key);
    const entry: Entry = { room: roomOf(key), size, usedOn: today(), text };
    entries.set(key, entry); // before it is written: others look for room meanwhile
    try {
      await Promise.all([...leaving.map((each) => this.remove(entries, each)), this.storage.setItem(key, packed)]);
    } catch (error) {
      await this.remove(entries, key); // the old value would otherwise stay without counting towards the size
      throw error;
    }
    entry.text = textToKeep(key, text, size);
    this.saveSoon();
  }

  /** For "Try again": lets the SDK ask again for documents that were too large. Otherwise it does so after a day. */
  async forgetTooLarge(): Promise<void> {
    const entries = await this.entries();
    for (const key of entries.keys()) {
      if (key.includes(`/${tooLarge}/`)) this.remove(entries, key).catch(() => undefined);
    }
  }

  /** With an `owner`, keeps the entries of that wallet, and from then on takes none of others. */
  async clear(owner?: string): Promise<void> {
    this.owner = owner ?? this.owner;
    const keys = (await this.storage.keys()).filter((key) => isEntry(key) && !(owner && isOf(owner, key)));
    await Promise.all([...keys, storageKeys.certificateCache].map((key) => this.storage.removeItem(key)));
    const entries = await this.entries();
    for (const key of keys) entries.delete(key);
  }

  private remove(entries: Map<string, Entry>, key: string): Promise<void> {
    entries.delete(key);
    return this.storage.removeItem(key);
  }

  private entries(): Promise<Map<string, Entry>> {
    this.loading ??= this.load().catch(() => new Map());
    return this.loading;
  }

  /** Measures entries that the last run did not get to record in the index, or all if the index is damaged. */
  private async load(): Promise<Map<string, Entry>> {
    const index = await this.storage
      .getItem(storageKeys.certificateCache)
      .then(unpack)
      .catch(() => undefined);
    const indexed = new Map(v.is(Index, index) ? index : []);
    const entries = new Map<string, Entry>();
    const stored = new Set((await this.storage.keys()).filter(isEntry));
    const inOrder = [...indexed.keys()].filter((key) => stored.has(key)); // the oldest first
    for (const key of new Set([...inOrder, ...stored])) {
      const [size, usedOn] = indexed.get(key) ?? [await this.measure(key), today()];
      if (size) entries.set(key, { room: roomOf(key), size, usedOn });
      else await this.storage.removeItem(key);
    }
    return entries;
  }

  private async measure(key: string): Promise<number | undefined> {
    const packed = await this.storage.getItem(key).catch(() => undefined);
    return packed === undefined ? undefined : sizeOf(key, packed);
  }

  private saveSoon(): void {
    this.saving ??= setTimeout(() => {
      this.saving = undefined;
      void this.save().catch(() => undefined);
    }, saveDelay);
  }

  private async save(): Promise<void> {
    const index = [...(await this.entries())].map(([key, { size, usedOn }]) => [key, [size, usedOn]]);
    await this.storage.setItem(storageKeys.certificateCache, await pack(index));
  }
}

const Index = v.array(v.tuple([v.string(), v.tuple([v.number(), v.number()])]));

const today = (): number => Math.floor(Date.now() / 86_400_000);

/** Counts the key twice, because the index holds it too. */
const sizeOf = (key: string, packed: unknown): number =>
  new TextEncoder().encode(key + key + JSON.stringify(packed)).length;

/** The SDK's keys begin with a wallet's address; no other key does. */
const isEntry = (key: string): boolean => isAddress(key.split('/')[0]);

const isOf = (address: string, key: string): boolean => key.startsWith(`${address}/`);

/** A key is `address/chain/network/namespace/id`. */
function roomOf(key: string): keyof typeof rooms {
  const [, , , namespace, part] = key.split('/');
  if (namespace === 'certificate' && part === 'content') return 'contents';
  return namespace === 'messages' || namespace === 'events' ? 'messages' : 'others';
}

/** Undefined for what could fill the memory: a few kilobytes can unpack to millions of letters. */
const textToKeep = (key: string, text: string, size: number): string | undefined =>
  roomOf(key) === 'others' && text.length < densest * size ? text : undefined;

/**
 * The entries that must go for a new one of this size. If it fits into its own room, the rooms that have taken more than
 * theirs give that back, the latest entries first: a stranger who fills a room pushes out nothing that was there before.
 * Otherwise only entries go that have not been used for long, and much larger ones of the same room, since a stranger may
 * have sent them. Undefined if that is not enough.
 */
function findRoom(entries: ReadonlyMap<string, Entry>, key: string, size: number): string[] | undefined {
  const room = roomOf(key);
  const sizes = { contents: 0, messages: 0, others: 0 };
  for (const entry of entries.values()) sizes[entry.room] += entry.size;
  let excess = sumOf(sizes) + size - sumOf(rooms);
  if (excess <= 0) return [];

  const fitsIntoRoom = sizes[room] + size <= rooms[room];
  const lastUse = today() - longestDisuse;
  const isUnused = ({ usedOn }: Entry): boolean => usedOn < lastUse;
  const mayGo = (entry: Entry): boolean =>
    isUnused(entry) || (fitsIntoRoom ? entry.room !== room : entry.room === room && entry.size > 2 * size);
  const candidates = [...entries]
    .reverse()
    .filter(([, entry]) => mayGo(entry))
    .sort(
      ([, left], [, right]) =>
        Number(isUnused(right)) - Number(isUnused(left)) || (fitsIntoRoom ? 0 : right.size - left.size),
    );

  const leaving: string[] = [];
  for (const [other, entry] of candidates) {
    if (excess <= 0) break;
    if (entry.room !== room && sizes[entry.room] <= rooms[entry.room]) continue; // its room is within its size
    leaving.push(other);
    excess -= entry.size;
    sizes[entry.room] -= entry.size;
  }
  return excess > 0 ? undefined : leaving;
}

const sumOf = (sizes: typeof rooms): number => sizes.contents + sizes.messages + sizes.others;
