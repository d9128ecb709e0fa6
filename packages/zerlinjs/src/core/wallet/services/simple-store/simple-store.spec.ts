import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { Store } from '../../../../models/store.ts';
import { TooLargeError } from '../../../libs/bounded-document.ts';
import { flatPromise } from '../../../libs/helpers.ts';
import type { Services } from '../../service.ts';
import { ZerlinEventEmitter } from '../zerlin-event-emitter/zerlin-event-emitter.ts';
import { SimpleStore } from './simple-store.ts';

function createCache(store?: Store) {
  const eventEmitter = new ZerlinEventEmitter();
  const services = {
    store,
    eventEmitter,
    wallet: { address: '0xAb' },
    configuration: { zerlinConfiguration: { chainId: 77, networkName: 'testnet' } },
  } as Services<'store' | 'configuration' | 'wallet' | 'eventEmitter'>;
  return { cache: new SimpleStore(services), watch: eventEmitter.EE };
}

describe('The cache', () => {
  it('shares one fetch among concurrent reads, and emits one change', async () => {
    const { cache, watch } = createCache();
    const changed = vi.fn();
    watch.on('StoreChange', changed);
    const getter = vi.fn(async () => ({ name: 'Watch' }));

    const [first, second] = await Promise.all([
      cache.get('certificate/content', 42, getter),
      cache.get('certificate/content', 42, getter, true),
    ]);

    expect(first).toBe(second);
    expect(getter).toHaveBeenCalledOnce();
    await vi.waitFor(() => expect(changed).toHaveBeenCalledOnce());
    expect(changed).toHaveBeenCalledWith({ namespace: 'certificate/content', key: 42, value: { name: 'Watch' } });
  });

  it('is not affected when a caller mutates the returned value', async () => {
    const { cache } = createCache();

    const read = await cache.get('messages', 1, async () => ({ title: 'Hello' }));
    read.title = 'Bonjour';

    expect(await cache.get('messages', 1, () => Promise.reject(new Error('not held')))).toEqual({ title: 'Hello' });
  });

  it('fetches again after a failure and when forced', async () => {
    const { cache } = createCache();

    await expect(cache.get('messages', 1, () => Promise.reject(new Error('offline')))).rejects.toThrow('offline');
    await cache.get('messages', 1, async () => 'old');

    expect(await cache.get('messages', 1, async () => 'new', true)).toBe('new');
    expect(await cache.get('messages', 1, async () => 'unused')).toBe('new');
  });

  it.each([
    ['can’t be read', { hasItem: async () => true, getStoreItem: () => Promise.reject(new SyntaxError('no JSON')) }],
    ['has the wrong form', { hasItem: async () => true, getStoreItem: async () => 'half an entr' }],
    ['is null', { hasItem: async () => true, getStoreItem: async () => null }],
  ])('replaces an entry that %s', async (_, damaged) => {
    const setStoreItem = vi.fn(async () => undefined);
    const { cache } = createCache({ ...damaged, setStoreItem });
    const isKept = (value: unknown) => typeof value === 'object' && value !== null;

    expect(await cache.get('messages', 1, async () => ({ title: 'Hello' }), false, { isKept })).toEqual({
      title: 'Hello',
    });
    expect(setStoreItem).toHaveBeenCalledOnce();
  });

  it('returns what is not to be kept, and leaves the cached value in place', async () => {
    const { cache } = createCache();
    const rules = { isKept: (value: unknown) => value === 'right' };
    const read = (value: string, force?: boolean) => cache.get('messages', 1, async () => value, force, rules);

    expect(await read('wrong')).toBe('wrong');
    expect(await read('right')).toBe('right');
    expect(await read('wrong', true)).toBe('wrong');
    expect(await read('unused')).toBe('right');
  });

  it('does not join a fetch that has been under way for long', async () => {
    const { cache } = createCache();
    const now = vi.spyOn(performance, 'now').mockReturnValue(0);
    void cache.get('messages', 1, () => new Promise(() => undefined));
    await new Promise((resolve) => setTimeout(resolve));

    now.mockReturnValue(20_000);

    expect(await cache.get('messages', 1, async () => 'new')).toBe('new');
    now.mockRestore();
  });

  it.each<[string, newer: () => Promise<string | undefined>, kept: string]>([
    ['replaces nothing newer', async () => 'new', 'new'],
    ['is kept if the newer one has failed', () => Promise.reject(new Error('offline')), 'old'],
    ['is kept if the newer one found nothing', async () => undefined, 'old'],
  ])('a slow read that arrives last %s', async (_, newer, kept) => {
    const { cache } = createCache();
    const slow = flatPromise<string>();
    const reads = [cache.get('certificates/ids', 1, () => slow.promise, true, { sharedBy: 'one' })];
    await new Promise((resolve) => setTimeout(resolve));

    await cache.get('certificates/ids', 1, newer, true, { sharedBy: 'another' }).catch(() => undefined);
    slow.resolve('old');

    expect(await Promise.all(reads)).toEqual(['old']);
    expect(await cache.get('certificates/ids', 1, async () => 'unused')).toBe(kept);
  });

  it('a read replaces nothing that was written since it began', async () => {
    const { cache } = createCache();
    const slow = flatPromise<string>();
    const read = cache.get('messages', 1, () => slow.promise);
    await new Promise((resolve) => setTimeout(resolve));

    await cache.set('messages', 1, 'read by the user');
    slow.resolve('unread');
    await read;

    expect(await cache.find('messages', 1)).toBe('read by the user');
  });

  it('reads a document that was too large again a day later', async () => {
    const { cache } = createCache();
    const read = vi.fn(() => Promise.reject(new TooLargeError('42 MB')));
    const tries = async () => {
      await expect(cache.unlessTooLarge('https://brand.example/', read)).rejects.toThrow(TooLargeError);
      return read.mock.calls.length;
    };

    expect([await tries(), await tries()]).toEqual([1, 1]);
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 24 * 60 * 60 * 1000 });
    onTestFinished(() => void vi.useRealTimers());
    expect(await tries()).toBe(2);
  });

  it('keeps wallets, chains and networks apart in the host’s store', async () => {
    const store = { hasItem: vi.fn(async () => false), getStoreItem: vi.fn(), setStoreItem: vi.fn() };

    await createCache(store).cache.get('certificate/issuer', 42, async () => '0xCd');

    expect(store.setStoreItem).toHaveBeenCalledWith('0xAb/77/testnet/certificate/issuer/42', '0xCd');
  });
});
