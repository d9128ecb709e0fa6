import * as v from 'valibot';
import { validEntriesOf } from '../../core/platform/requests';
import { IndexedIdentity } from '../certificates/indexing/indexing-records';
import { PoapNft } from './poap-records';

const POAP_LIST_KEY = 'poap-list';
const POAP_IDENTITY_KEY = 'poap-identity';
const POAP_FORMER_LIST_KEY = 'poap-former-list';
const POAP_CACHED_WALLET_KEY = 'poap-cached-wallet';

export const cachedList = cached(POAP_LIST_KEY, validEntriesOf(PoapNft));
export const cachedIdentity = cached(POAP_IDENTITY_KEY, v.object({ data: IndexedIdentity, address: v.string() }));

/** The last list before an empty one, which the badge service also returns while it rebuilds its index. */
const formerList = cached(POAP_FORMER_LIST_KEY, validEntriesOf(PoapNft));

export function keepBadges(badges: PoapNft[]): void {
  const former = cachedList.read();
  cachedList.write(badges);
  if (!badges.length && former?.length) formerList.write(former);
}

/** The last list that was not empty. */
export function lastBadgesOf(address: string): PoapNft[] {
  const isOwn = localStorage.getItem(POAP_CACHED_WALLET_KEY) === address;
  return [cachedList, formerList].map((list) => list.read()).find((list) => isOwn && list?.length) ?? [];
}

/** Empties the cache if it belongs to another wallet. */
export function invalidateCacheIfNeeded(address: string): void {
  if (localStorage.getItem(POAP_CACHED_WALLET_KEY) === address) return;
  for (const key of [POAP_LIST_KEY, POAP_FORMER_LIST_KEY, POAP_IDENTITY_KEY]) localStorage.removeItem(key);
  store(POAP_CACHED_WALLET_KEY, address);
}

/** A JSON value of the local storage. One that can't be parsed is absent. */
function cached<Value>(key: string, schema: v.GenericSchema<unknown, Value> | v.GenericSchema<unknown[], Value>) {
  return {
    read(): Value | undefined {
      const json = v.safeParse(v.pipe(v.string(), v.parseJson()), localStorage.getItem(key));
      const value = json.success ? v.safeParse(schema, json.output) : undefined;
      return value?.success ? value.output : undefined;
    },
    write: (value: Value): void => store(key, JSON.stringify(value)),
  };
}

function store(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch (error) {
    console.warn(`Could not store ${key}`, error); // the storage is full; badges still show without their cache
  }
}
