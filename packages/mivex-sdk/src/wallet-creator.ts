import { isPrivateKeyValid } from '@zerlin/zerlinjs/kit';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { generatePrivateKey } from 'viem/accounts';
import { isBrowser } from './helpers/host.ts';
import { required, requiredDefined } from './helpers/required.ts';
import { MIVEX } from './mivex.ts';
import { proxyKeyName, webStorage } from './wallet/web-storage.ts';

/** Where the host app keeps the proxy wallet's key: on a phone, its secure store. */
export interface ProxyKeyStore {
  /** Gives nothing only if nothing is stored. It must reject if it can't tell, since a new key would replace the old. */
  get(name: string): string | null | undefined | Promise<string | null | undefined>;
  set(name: string, text: string): unknown;
  remove(name: string): unknown;
}

/** The SDK with this device's proxy wallet, which is created at the first call. */
export const createOrRetrieveWallet = (store: ProxyKeyStore): Promise<MIVEX> =>
  runInQueue(proxyKeyName, () => retrieve(store)); // or two calls would create a key each

/** Replaces the device's proxy wallet by a new one, which no wallet has authorized. */
export const clearWallet = (store: ProxyKeyStore): Promise<MIVEX> =>
  runInQueue(proxyKeyName, async () => {
    await store.remove(proxyKeyName);
    webStorage()?.removeItem(proxyKeyName);
    return retrieve(store);
  });

async function retrieve(store: ProxyKeyStore): Promise<MIVEX> {
  required(isBrowser, '1/ this method is intended to be used on a browser');
  const storage = webStorage();
  requiredDefined(storage, '2/ this method is intended to be used on a browser');

  const privateKey = (await store.get(proxyKeyName)) || (await create(store, storage));
  if (!isPrivateKeyValid(privateKey)) throw new Error('private key is not valid');
  return MIVEX.fromPrivateKey(privateKey);
}

async function create(store: ProxyKeyStore, storage: Storage): Promise<string> {
  const former = storage.getItem(proxyKeyName); // earlier versions kept it there
  const privateKey = former || generatePrivateKey();
  await store.set(proxyKeyName, privateKey);
  if (former) storage.removeItem(proxyKeyName);
  return privateKey;
}
