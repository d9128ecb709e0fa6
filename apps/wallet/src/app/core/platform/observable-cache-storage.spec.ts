import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { AbsentKeyError } from '../native/absent-key';
import { MockBrowserNativeStorage } from '../native/native-storage';
import { MockBrowserSecureStorage } from '../native/secure-storage';
import { NativeStorageObservableCache, SecureStorageObservableCache } from './observable-cache-storage';

describe('A stored value', () => {
  const storage = new MockBrowserNativeStorage();
  const launches = (): NativeStorageObservableCache<number> => new NativeStorageObservableCache(storage, 'launches', 0);
  beforeEach(() => localStorage.clear());

  it('is its default until it is set, and is found again by the next cell', async () => {
    const cell = launches();
    expect(() => cell.getValue()).toThrow('this value has never be get before');
    expect(await firstValueFrom(cell.get())).toBe(0);

    cell.set(1);
    expect(cell.getValue()).toBe(1);
    expect(await firstValueFrom(launches().get())).toBe(1);
  });

  it.each([0, false, ''])('may be %j', async (value) => {
    new NativeStorageObservableCache<unknown>(storage, 'key', 'other').set(value);

    expect(await firstValueFrom(new NativeStorageObservableCache<unknown>(storage, 'key', 'other').get())).toBe(value);
  });

  it('stays as set when the first read answers later', async () => {
    localStorage.setItem('launches', '7');
    const cell = launches();
    const seen: number[] = [];
    cell.get().subscribe((value) => seen.push(value));

    cell.set(1);
    await new Promise((resolve) => setTimeout(resolve));

    expect(seen).toEqual([1]);
  });

  it('is kept in memory when it can’t be written', async () => {
    const warning = vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(storage, 'setItem').mockRejectedValueOnce(new Error('disk full'));
    const cell = launches();

    expect(await firstValueFrom(cell.set(5))).toBe(5);
    expect(localStorage.getItem('launches')).toBeNull();
    await vi.waitFor(() => expect(warning).toHaveBeenCalled());
  });
});

describe('A stored secret', () => {
  it('is absent only when the store says so; another failure is passed on, and the next read retries', async () => {
    const store = new MockBrowserSecureStorage();
    const read = vi.spyOn(store, 'get');
    const cell = new SecureStorageObservableCache(store, 'mnemonic');

    read.mockRejectedValueOnce(new Error('keystore is busy'));
    await expect(firstValueFrom(cell.get())).rejects.toThrow('keystore is busy');

    read.mockRejectedValueOnce(new AbsentKeyError('mnemonic'));
    expect(await firstValueFrom(cell.get())).toBeUndefined();
  });
});
