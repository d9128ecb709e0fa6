import type { Store } from '../../../../models/store.ts';
import { Service } from '../../service.ts';
import { MemoryStore } from './memory-store.ts';

/** The SDK's cache, keyed by wallet, chain and network. Concurrent reads of one key share a single fetch. */
export class SimpleStore extends Service<'store' | 'configuration' | 'wallet' | 'eventEmitter'> {
  // Captured at construction: a later `setStore` affects only wallets created after it.
  private readonly store: Store = this.services.store ?? new MemoryStore();
  private readonly inFlight = new Map<string, Promise<unknown>>();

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
  ): Promise<Value> => {
    const storeKey = this.keyBuilder(namespace, key);
    const held = await this.store.hasItem(storeKey);
    if (held && !force) return (await this.store.getStoreItem(storeKey)) as Value;

    const shared = this.inFlight.get(storeKey) ?? this.fetch(storeKey, namespace, key, getter);
    return shared as Promise<Value>;
  };

  readonly set = async (namespace: string, key: number | string, value: unknown): Promise<unknown> => {
    const result = await this.store.setStoreItem(this.keyBuilder(namespace, key), value);
    this.services.eventEmitter.EE.emit('StoreChange', { namespace, key, value });
    return result;
  };

  private fetch<Value>(storeKey: string, namespace: string, key: number | string, getter: () => Promise<Value>) {
    const fetched = getter()
      .then((value) => {
        // Clone now: callers get the value before the write finishes, and may mutate it.
        this.set(namespace, key, structuredClone(value)).catch(() => undefined);
        return value;
      })
      .finally(() => this.inFlight.delete(storeKey));
    this.inFlight.set(storeKey, fetched);
    return fetched;
  }
}
