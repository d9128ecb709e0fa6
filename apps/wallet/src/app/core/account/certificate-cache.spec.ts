import { TestBed } from '@angular/core/testing';
import { randomBytes } from 'node:crypto';
import { CompressionStream, DecompressionStream } from 'node:stream/web';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { NativeStorage } from '../native/native-storage';
import { CertificateCache } from './certificate-cache';

const wallet = `0x${'a'.repeat(40)}/99/mainnet`;
const key = (id: number): string => `${wallet}/certificate/content/${id}`;

const day = 24 * 60 * 60 * 1000;

/** A text that can't be compressed. */
const textOf = (length: number): string => randomBytes((length * 3) / 4).toString('base64');

/** The cache has room for five of these. */
const content = textOf(500_000);

/** Gives the tests the compression that a phone's browser has. */
const canCompress = (): void => {
  vi.stubGlobal('CompressionStream', CompressionStream);
  vi.stubGlobal('DecompressionStream', DecompressionStream);
  onTestFinished(() => void vi.unstubAllGlobals());
};

/** The cache as it is after a start of the app. */
function start(): CertificateCache {
  TestBed.resetTestingModule();
  return TestBed.inject(CertificateCache);
}

describe('CertificateCache', () => {
  beforeEach(() => {
    localStorage.clear();
    vi.useFakeTimers();
    return () => vi.useRealTimers();
  });

  it('misses the same few entries at each start of an owner who has too many, and writes nothing else', async () => {
    const products = Array.from({ length: 65 }, (_, id) => [key(id), textOf(50_000)] as const);
    const others = ['messages/1', 'events/1', 'identity/current/0x1', 'schema/https://a.example/1.json'].map(
      (name) => [`${wallet}/${name}`, textOf(50_000)] as const,
    );
    /** Reads all entries after a start and stores them again, as the SDK does. Returns those that were missing. */
    async function read(): Promise<string[]> {
      const cache = start();
      const missing = [];
      for (const [each, value] of [...products, ...others]) {
        if (await cache.hasItem(each)) expect(await cache.getStoreItem(each)).toBe(value);
        else missing.push(each);
        await cache.setStoreItem(each, value);
      }
      await vi.runAllTimersAsync();
      return missing;
    }
    await read();
    const written = vi.spyOn(Storage.prototype, 'setItem');
    const missing = await read();

    expect(missing.length).toBeLessThan(12);
    expect(missing.filter((each) => !each.includes('content'))).toEqual([]);
    expect(await read()).toEqual(missing);
    expect(written).not.toHaveBeenCalled();
  });

  describe('with more entries of one kind than it can hold', () => {
    const value = textOf(50_000);
    const add = async (cache: CertificateCache, namespace: string, length: number): Promise<void> => {
      for (let id = 0; id < length; id++) await cache.setStoreItem(`${wallet}/${namespace}/${id}`, value);
    };
    const kept = (namespace: string): number =>
      Object.keys(localStorage).filter((each) => each.includes(`/${namespace}/`)).length;

    it.each([
      ['messages', 'certificate/content', 100, 31],
      ['certificate/content', 'messages', 100, 13],
      ['certificate/content', 'identity/current', 5, 5],
    ])('gives to %s what is free, and takes it back for %s', async (first, second, length, rightful) => {
      const cache = start();
      await add(cache, first, 100);
      expect(kept(first)).toBe(59);

      await add(cache, second, length);
      await add(cache, first, 100);

      expect([kept(first), kept(second)]).toEqual([59 - rightful, rightful]);
    });

    it('takes it back from those who came last, and not from the owner’s products', async () => {
      const cache = start();
      const products = Array.from({ length: 10 }, (_, id) => `${wallet}/certificate/content/own${id}`);
      for (const each of products) await cache.setStoreItem(each, textOf(60_000));
      await add(cache, 'certificate/content', 100); // a stranger's
      await vi.runAllTimersAsync();

      await add(start(), 'messages', 100);

      expect(products.filter((each) => !localStorage.getItem(each))).toEqual([]);
    });

    it('takes nothing back from a kind that has no more than its share', async () => {
      const cache = start();
      for (const id of [1, 2, 3]) await cache.setStoreItem(key(id), content);
      await add(cache, 'messages', 100);

      await add(cache, 'identity/current', 10);

      expect(['certificate/content', 'messages', 'identity/current'].map(kept)).toEqual([3, 19, 10]);
    });
  });

  it.each<[string, string[], string]>([
    ['many large entries come at once', Array.from({ length: 10 }, (_, id) => key(id)), content],
    ['keys are long, which the index repeats', Array.from({ length: 200 }, (_, id) => key(id) + textOf(20_000)), ''],
  ])('leaves the other keys their room when %s', async (_what, keys, value) => {
    const cache = start();
    await Promise.all(keys.map((each) => cache.setStoreItem(each, value)));
    await vi.runAllTimersAsync();

    expect(Object.entries(localStorage).join('').length).toBeLessThan(3_100_000);
  });

  it('drops for a new entry what has not been used for a month, else a much larger one, and nothing else', async () => {
    localStorage.setItem('mnemonic', 'a phrase');
    const cache = start();
    for (const id of [1, 2, 3, 4, 5]) await cache.setStoreItem(key(id), content);
    vi.advanceTimersByTime(20 * day);
    for (const id of [1, 3, 4, 5]) await cache.getStoreItem(key(id));
    await vi.advanceTimersByTimeAsync(20 * day);

    const restarted = start();
    const kept = () => Promise.all([1, 2, 3, 4, 5, 6, 7, 8].map((id) => restarted.hasItem(key(id))));
    for (const id of [6, 7]) await restarted.setStoreItem(key(id), content);
    expect(await kept()).toEqual([true, false, true, true, true, true, false, false]);
    for (const id of [8, 9, 10]) await restarted.setStoreItem(key(id), textOf(200_000));

    expect((await kept()).filter(Boolean)).toHaveLength(5);
    expect(await restarted.hasItem(key(8))).toBe(true);
    expect(localStorage.getItem('mnemonic')).toBe('a phrase');
  });

  it.each(['', '5', '[["0x', '[1]'])('keeps its entries when its index is damaged: %j', async (index) => {
    await start().setStoreItem(key(1), 'old');
    localStorage.setItem(key(2), '{"damag');
    localStorage.setItem('certificateCache', index);

    const restarted = start();

    expect(await restarted.hasItem(key(1))).toBe(true);
    expect(await restarted.hasItem(key(2))).toBe(false);
  });

  it('holds no entry that could not be written', async () => {
    const cache = start();
    await cache.setStoreItem(key(1), 'old');
    vi.spyOn(TestBed.inject(NativeStorage), 'setItem').mockRejectedValueOnce(new Error('disk full'));

    await expect(cache.setStoreItem(key(1), 'new')).rejects.toThrow('disk full');
    expect(await cache.hasItem(key(1))).toBe(false);
  });

  it('does not keep what takes long to pack, though it would take little room', async () => {
    canCompress();
    const cache = start();
    await cache.setStoreItem(key(1), 'old');

    await cache.setStoreItem(key(1), 'x'.repeat(3_000_000));

    expect(await cache.hasItem(key(1))).toBe(false);
  });

  it('holds a brand in memory, but not millions of letters that take a few kilobytes', async () => {
    canCompress();
    const [brand, forger] = [1, 2].map((id) => `${wallet}/identity/current/0x${id}`) as [string, string];
    await start().setStoreItem(brand, textOf(10_000));
    await start().setStoreItem(forger, 'x'.repeat(1_000_000));
    const cache = start();
    for (const each of [brand, forger]) await cache.getStoreItem(each);
    const read = vi.spyOn(TestBed.inject(NativeStorage), 'getItem');

    for (const each of [brand, forger]) await cache.getStoreItem(each);

    expect(read.mock.calls).toEqual([[forger]]);
  });

  it('lets go of what it knows of documents that were too large, and of nothing else', async () => {
    const cache = start();
    const tooLarge = key(1).replace('certificate/content', 'too-large/certificate');
    for (const each of [key(1), tooLarge]) await cache.setStoreItem(each, 1);

    await cache.forgetTooLarge();

    expect(await Promise.all([key(1), tooLarge].map((each) => cache.hasItem(each)))).toEqual([true, false]);
  });

  it('belongs to the new owner after a change, though a read for the former one is still under way', async () => {
    const cache = start();
    const [former, owner] = [key(1), key(1).replaceAll('a'.repeat(40), 'b'.repeat(40))];
    for (const each of [former, owner]) await cache.setStoreItem(each, 'old');

    await cache.clear(owner.split('/')[0]);
    for (const each of [former, owner]) await cache.setStoreItem(each, 'new');

    expect(Object.keys(localStorage)).toEqual([owner]);
  });
});
