import { IDBFactory } from 'fake-indexeddb';
import 'fake-indexeddb/auto';
import { createStore, get, set } from 'idb-keyval';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SessionStore } from './session-store';

const key = 'wc@2:client:0.3//session';
const earlier = [{ topic: 'earlier' }];

/** What the library's own storage has left on phones. */
const openDatabase = () => createStore('WALLET_CONNECT_V2_INDEXED_DB', 'keyvaluestorage');

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // those of the timeout
  localStorage.clear();
  vi.stubGlobal('indexedDB', new IDBFactory());
  vi.spyOn(HTMLIFrameElement.prototype, 'contentWindow', 'get').mockReturnValue({ indexedDB } as Window); // jsdom's have none
  await set('wc@2:client:0.3:session', JSON.stringify(earlier), openDatabase());
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const refuse = () => {
  throw new DOMException('Internal error', 'UnknownError');
};
/** The page of an iPhone that has ended the database's process can open no other connection. */
const refuseForGood = () => {
  vi.stubGlobal('indexedDB', { open: refuse });
  return refuse();
};
const hang = () => {
  setImmediate(() => vi.advanceTimersByTime(3000));
  return {} as IDBOpenDBRequest;
};
/** Takes all that is written, and never says that it is stored. */
const hangTransaction = () =>
  ({ objectStore: () => ({ put: () => undefined, transaction: hang() }) }) as unknown as IDBTransaction;

it('goes on with the stored sessions, and stores new ones', async () => {
  const store = new SessionStore();
  expect(await store.getItem(key)).toEqual(earlier);
  expect(await store.getItem('wc@2:core:0.3//pairing')).toBeUndefined();

  await store.setItem(key, [{ topic: 'new', id: 12345678901234567890n }]);
  expect(await new SessionStore().getItem(key)).toEqual([{ topic: 'new', id: 12345678901234567890n }]);
  await store.removeItem(key);
  expect(await new SessionStore().getItem(key)).toBeUndefined();
});

it.each([
  ['does not open', () => vi.spyOn(indexedDB, 'open').mockImplementation(refuse), undefined],
  ['never answers', () => vi.spyOn(indexedDB, 'open').mockImplementation(hang), undefined],
  ['can’t be written', () => vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(refuse), earlier],
])('where IndexedDB %s, new sessions end with the app and earlier ones stay', async (_, fail, given) => {
  const fault = fail();
  const store = new SessionStore();
  expect(await store.getItem(key)).toEqual(given);
  await store.setItem(key, [{ topic: 'new' }]);
  expect(await store.getItem(key)).toEqual([{ topic: 'new' }]);

  fault.mockRestore();
  expect(await new SessionStore().getItem(key)).toEqual(earlier);
});

it('replaces no session that could not be read, even if IndexedDB recovers', async () => {
  const fault = vi.spyOn(indexedDB, 'open').mockImplementation(refuse);
  const store = new SessionStore();
  await store.getItem(key);
  fault.mockRestore();
  await store.setItem(key, []);
  expect(await new SessionStore().getItem(key)).toEqual(earlier);
});

it('stores with the next item what could not be written', async () => {
  const store = new SessionStore();
  const fault = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(refuse);
  await store.setItem('wc@2:core:0.3//keychain', { new: '5e' });
  fault.mockRestore();
  await store.setItem(key, [{ topic: 'new' }]);
  expect(await new SessionStore().getItem('wc@2:core:0.3//keychain')).toEqual({ new: '5e' });
});

it.each([
  ['fails', refuseForGood],
  ['never answers', hangTransaction],
])('stores by a new connection what the first one no longer takes: it %s', async (_, use) => {
  const store = new SessionStore();
  await store.getItem(key);
  const open = IDBDatabase.prototype.transaction;
  const lost = new Set<IDBDatabase>();
  vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(function (this: IDBDatabase, ...request) {
    if (!lost.size) lost.add(this);
    return lost.has(this) ? use() : open.apply(this, request);
  });
  await store.setItem(key, [{ topic: 'new' }]);
  expect(await new SessionStore().getItem(key)).toEqual([{ topic: 'new' }]);
});

it('waits for no further write once IndexedDB gives no more answers, and stores all of them when it does again', async () => {
  const store = new SessionStore();
  await store.getItem(key);
  const fault = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(hangTransaction);
  const renewFrame = vi.spyOn(document.body, 'append');
  await store.setItem(key, [{ topic: 'new' }]);
  expect(renewFrame).not.toHaveBeenCalled(); // the write may only be slow
  fault.mockReturnValue({
    objectStore: () => ({ put: () => undefined, transaction: {} }),
  } as unknown as IDBTransaction);
  await store.setItem('wc@2:core:0.3//keychain', { new: '5e' });

  fault.mockRestore();
  await store.setItem('wc@2:core:0.3//history', []);
  const stored = await vi.waitFor(async () => {
    const next = new SessionStore();
    expect(await next.getItem(key)).toEqual([{ topic: 'new' }]);
    return next;
  });
  expect(await stored.getItem('wc@2:core:0.3//keychain')).toEqual({ new: '5e' });
});

it('takes over what older versions of the library kept in localStorage, but not the session of version 1', async () => {
  vi.stubGlobal('indexedDB', new IDBFactory());
  localStorage.setItem('walletconnect', '{"connected":true}');
  localStorage.setItem(key, '[{"topic":"old"}]');
  const store = new SessionStore();
  expect(await store.getItem(key)).toEqual([{ topic: 'old' }]);

  await store.setItem(key, [{ topic: 'old' }, { topic: 'new' }]);
  expect(await get('wc@2:client:0.3:session', openDatabase())).toBe('[{"topic":"old"},{"topic":"new"}]');
  expect({ ...localStorage }).toEqual({ walletconnect: '{"connected":true}' });
});
