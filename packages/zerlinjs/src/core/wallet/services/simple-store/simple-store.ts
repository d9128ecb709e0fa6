import { StoreNamespace, type Store } from '../../../../models/store.ts';
import { TooLargeError } from '../../../libs/bounded-document.ts';
import { Service } from '../../service.ts';
import { MemoryStore } from './memory-store.ts';

interface CacheRules {
  /**
   * Which values may be kept. Any other fetched value is only returned, and any other stored one, such as a damaged
   * entry, counts as absent.
   */
  isKept?: (value: unknown) => boolean;
  /** Concurrent reads share a fetch only if they have this in common, such as a passphrase. It is never stored. */
  sharedBy?: string;
}

interface Fetch {
  value: Promise<unknown>;
  startedAt: number;
}

/** Milliseconds after which a read no longer joins a fetch that is under way: the server may be back since. */
const longestWait = 15_000;

/** Milliseconds for which a document that was too large is not asked for again. Its issuer may mend it. */
const refusalTime = 24 * 60 * 60 * 1000;

/** The SDK's cache, keyed by wallet, chain and network. Concurrent reads of one key share a single fetch. */
export class SimpleStore extends Service<'store' | 'configuration' | 'wallet' | 'eventEmitter'> {
  // Captured at construction: a later `setStore` affects only wallets created after it.
  private readonly store: Store = this.services.store ?? new MemoryStore();
  private readonly inFlight = new Map<string, Fetch>();
  /** Reads and writes are numbered as they begin. */
  private lastNumber = 0;
  /** The number of the read or write that gave the stored value, by store key. */
  private readonly origins = new Map<string, number>();

  readonly keyBuilder = (namespace: string, key: number | string): string => {
    const { chainId, networkName } = this.services.configuration.zerlinConfiguration;
    return [this.services.wallet.address, chainId, networkName, namespace, key].join('/');
  };

  /** With `force` the value is fetched again even when it is cached. */
  readonly get = async <Value>(
    namespace: string,
    key: number | string,
    getter: () => Promise<Value>,
    force = false,
    { isKept = isPresent, sharedBy = '' }: CacheRules = {},
  ): Promise<Value> => {
    const cached = force ? undefined : await this.find<Value>(namespace, key, isKept);
    if (cached !== undefined) return cached;

    const fetchKey = `${this.keyBuilder(namespace, key)} ${sharedBy}`;
    const underWay = this.inFlight.get(fetchKey);
    if (underWay && performance.now() - underWay.startedAt < longestWait) return underWay.value as Promise<Value>;

    const number = ++this.lastNumber;
    const value = getter().then((fetched) => {
      // Clone now: callers get the value before the write finishes, and may mutate it.
      if (isKept(fetched)) this.write(namespace, key, structuredClone(fetched), number).catch(() => undefined);
      return fetched;
    });
    const fetch = { value, startedAt: performance.now() };
    this.inFlight.set(fetchKey, fetch);
    return value.finally(() => {
      if (this.inFlight.get(fetchKey) === fetch) this.inFlight.delete(fetchKey);
    });
  };

  /** Reads a document, unless a recent read of the same `source` found it too large. Also a forced read respects that. */
  readonly unlessTooLarge = async <Document>(source: string, read: () => Promise<Document>): Promise<Document> => {
    const foundAt = await this.find<number>(StoreNamespace.tooLarge, source);
    if (foundAt && Math.abs(Date.now() - foundAt) < refusalTime) {
      throw new TooLargeError(`${source} was too large when it was last read`);
    }
    return read().catch((error: unknown) => {
      if (error instanceof TooLargeError) {
        this.set(StoreNamespace.tooLarge, source, Date.now()).catch(() => undefined);
      }
      throw error;
    });
  };

  /** The cached value, without a fetch. Undefined for an entry that is absent, can't be read or is not `isKept`. */
  readonly find = async <Value>(
    namespace: string,
    key: number | string,
    isKept: (value: unknown) => boolean = isPresent,
  ): Promise<Value | undefined> => {
    const storeKey = this.keyBuilder(namespace, key);
    try {
      const value = (await this.store.hasItem(storeKey)) ? await this.store.getStoreItem(storeKey) : undefined;
      return isKept(value) ? (value as Value) : undefined;
    } catch {
      return undefined;
    }
  };

  readonly set = (namespace: string, key: number | string, value: unknown): Promise<unknown> =>
    this.write(namespace, key, value, ++this.lastNumber);

  /** A slow read that arrives late replaces nothing newer. */
  private async write(namespace: string, key: number | string, value: unknown, number: number): Promise<unknown> {
    const storeKey = this.keyBuilder(namespace, key);
    if (number < (this.origins.get(storeKey) ?? 0)) return undefined;
    this.origins.set(storeKey, number);
    const result = await this.store.setStoreItem(storeKey, value);
    this.services.eventEmitter.EE.emit('StoreChange', { namespace, key, value });
    return result;
  }
}

const isPresent = (value: unknown): boolean => value !== undefined && value !== null;
