import { ReplaySubject, firstValueFrom, take, type Observable } from 'rxjs';
import * as v from 'valibot';
import { AbsentKeyError } from '../native/absent-key';
import type { NativeStorage } from '../native/native-storage';
import type { SecureStore } from '../native/secure-storage';

/**
 * One stored value as a replaying stream. The store is read once, on the first `get`. Later writes to the same key that
 * bypass this cell are not noticed.
 */
abstract class ObservableCache<T> {
  private $store = new ReplaySubject<T>(1);
  fetched = false;
  lastValue: T | undefined;
  /** Keeps a slow first read from overwriting a value that was set in the meantime. */
  private isSet = false;

  get(): Observable<T> {
    const $store = this.$store;
    if (!this.fetched) {
      this.fetched = true;
      void this.fetch();
    }
    return $store;
  }

  getOnce(): Observable<T> {
    return this.get().pipe(take(1));
  }

  /** Undefined while the first read is under way. */
  getValue(): T | undefined {
    if (!this.fetched) throw new Error('this value has never be get before');
    return this.lastValue;
  }

  /** Publishes the value at once. If the write fails, the value is kept in memory only. */
  set(value: T): Observable<T> {
    this.fetched = true;
    this.isSet = true;
    this.write(value).catch((error: unknown) => console.warn(`Could not store ${this.key}`, error));
    this.publish(value);
    return this.$store;
  }

  /** Applies the change to the latest value, so that concurrent updates are not lost. */
  async update(change: (value: T) => T): Promise<T> {
    await firstValueFrom(this.get());
    const value = change(this.lastValue!);
    this.set(value);
    return value;
  }

  protected abstract readonly key: string;
  protected abstract read(): Promise<T>;
  protected abstract write(value: T): Promise<unknown>;

  private async fetch(): Promise<void> {
    try {
      const value = await this.read();
      if (!this.isSet) this.publish(value);
    } catch (error) {
      if (this.isSet) return;
      const failed = this.$store;
      this.$store = new ReplaySubject<T>(1);
      this.fetched = false; // the next `get` retries
      failed.error(error);
    }
  }

  private publish(value: T): void {
    this.lastValue = value;
    this.$store.next(value);
  }
}

/** A value of the native store. Any read error, or a stored value that does not fit `form`, gives the default. */
export class NativeStorageObservableCache<T> extends ObservableCache<T> {
  readonly storage: NativeStorage;
  readonly key: string;
  readonly defaultValue: T;
  private readonly form: v.GenericSchema;

  constructor(storage: NativeStorage, key: string, defaultValue: T, form: v.GenericSchema = v.unknown()) {
    super();
    this.storage = storage;
    this.key = key;
    this.defaultValue = defaultValue;
    this.form = form;
  }

  protected async read(): Promise<T> {
    const value = await this.storage.getItem<T>(this.key).catch(() => this.defaultValue);
    return v.is(this.form, value) ? value : this.defaultValue;
  }

  protected write(value: T): Promise<unknown> {
    return this.storage.setItem(this.key, value);
  }
}

/** A value of the secure store. Only an absent key gives the default; other read errors are passed on. */
export class SecureStorageObservableCache extends ObservableCache<string | null | undefined> {
  readonly storage: SecureStore;
  readonly key: string;
  readonly defaultValue: string | undefined;

  constructor(storage: SecureStore, key: string, defaultValue?: string) {
    super();
    this.storage = storage;
    this.key = key;
    this.defaultValue = defaultValue;
  }

  protected async read(): Promise<string | null | undefined> {
    try {
      return await this.storage.get(this.key);
    } catch (error) {
      if (error instanceof AbsentKeyError) return this.defaultValue;
      throw error;
    }
  }

  protected write(value: string): Promise<void> {
    return this.storage.set(this.key, value);
  }
}
