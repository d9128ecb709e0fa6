import type { Store } from '../../../../models/store.ts';

/** The default store when the host app sets none. Every read returns a new copy. */
export class MemoryStore implements Store {
  private readonly items = new Map<string, string>();

  hasItem = async (key: string): Promise<boolean> => this.items.has(key);

  getStoreItem = async (key: string): Promise<unknown> => JSON.parse(this.items.get(key)!);

  setStoreItem = async (key: string, value: unknown): Promise<this> => {
    this.items.set(key, JSON.stringify(value ?? null));
    return this;
  };
}
