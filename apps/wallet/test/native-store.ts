import { AbsentKeyError } from '../src/app/core/native/absent-key';
import { NativeStorage } from '../src/app/core/native/native-storage';

/** An in-memory native store. Unlike `localStorage`, it is out of reach of what an earlier test has left running. */
export class NativeStore extends NativeStorage {
  private readonly values = new Map<string, unknown>();

  async getItem<T>(key: string): Promise<T> {
    if (!this.values.has(key)) throw new AbsentKeyError(key);
    return this.values.get(key) as T;
  }

  async setItem<T>(key: string, value: T): Promise<T> {
    this.values.set(key, value);
    return value;
  }

  async removeItem(key: string): Promise<void> {
    this.values.delete(key);
  }

  async keys(): Promise<string[]> {
    return [...this.values.keys()];
  }

  async clear(): Promise<void> {
    this.values.clear();
  }
}
