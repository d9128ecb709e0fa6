import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { NativeStorage } from '../native/native-storage';
import { CertificateCache } from './certificate-cache';

const key = (id: number): string => `0x${'a'.repeat(40)}/99/mainnet/certificate/content/${id}`;

/** There is room for three of these. */
const content = 'x'.repeat(600_000);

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

  it('drops its oldest entries for new ones, also those of the last run, and nothing else', async () => {
    localStorage.setItem('mnemonic', 'a phrase');
    const cache = start();
    for (const id of [1, 2, 3]) await cache.setStoreItem(key(id), content);
    vi.runAllTimers();

    const restarted = start();
    expect(await restarted.getStoreItem(key(1))).toBe(content);
    for (const id of [2, 4]) await restarted.setStoreItem(key(id), content);

    expect(await Promise.all([1, 2, 3, 4].map((id) => restarted.hasItem(key(id))))).toEqual([false, true, true, true]);
    expect(localStorage.getItem(key(1))).toBeNull();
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
