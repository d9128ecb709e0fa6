import { Injectable, inject } from '@angular/core';
import { askAgain, withTimeout } from '@zerlin/zerlinjs/promise';
import { ReplaySubject, defer, firstValueFrom, retry } from 'rxjs';
import { environment } from '../../../environments/environment';
import { AbsentKeyError } from '../native/absent-key';
import { NoScreenLockError, type SecureStore } from '../native/secure-storage';
import { UnreachableError } from '../platform/failures';
import { SecureStorageObservableCache } from '../platform/observable-cache-storage';
import { StorageService } from '../platform/storage.service';
import { CertificateCache } from './certificate-cache';
import { RefusedWriteError, SecureStoreError, UnavailableStoreError, UnreadableStoreError } from './store-errors';

/** Some Androids need 17 seconds for each secret, and a start asks for two: the phrase and the PIN. */
export const keystoreTimeout = 40_000;
/** How long to wait for a keystore that has failed for a moment. */
export const keystorePause = 300;

/**
 * The secure store with timeouts and retries: a phone's keystore may fail for a moment, or never answer. Every
 * operation waits until `open` has succeeded.
 */
@Injectable({ providedIn: 'root' })
export class SecretStore {
  private readonly storage = inject(StorageService);
  private readonly certificateCache = inject(CertificateCache);
  private readonly opened = new ReplaySubject<SecureStore>(1);
  /** The text that was last set for each key; undefined once it was removed. */
  private readonly latest = new Map<string, string | undefined>();

  readonly $opened = this.opened.asObservable();

  /** Rejects with a `NoScreenLockError` or an `UnavailableStoreError`. */
  async open(): Promise<void> {
    try {
      const opening = this.storage.secureStorage.create(environment.secureStorageKey);
      this.opened.next(await withTimeout(keystoreTimeout, opening));
    } catch (error) {
      throw error instanceof NoScreenLockError ? error : new UnavailableStoreError(error);
    }
  }

  /**
   * Runs `read`, which may use `get` several times, with a timeout, and again if it fails. After the timeout it is not
   * repeated: a phone answers one question after the other. Rejects with a `SecureStoreError`.
   */
  async reading<T>(key: string, read: () => Promise<T>): Promise<T> {
    await this.store();
    try {
      const answer = firstValueFrom(defer(read).pipe(retry({ count: 2, delay: keystorePause })));
      return await withTimeout(keystoreTimeout, answer);
    } catch (error) {
      if (error instanceof SecureStoreError) throw error;
      throw error instanceof UnreachableError ? new UnavailableStoreError(error) : new UnreadableStoreError(key, error);
    }
  }

  /** Reads a missing text twice: Android also answers "absent" when it could not read. Call it inside `reading`. */
  async get(key: string): Promise<string | undefined> {
    const store = await this.store();
    const read = () => firstValueFrom(new SecureStorageObservableCache(store, key).get());
    return (await read()) || (await read()) || undefined;
  }

  /** Whether a text is stored, even if the phone can't decrypt it now. Call it inside `reading`. */
  async has(key: string): Promise<boolean> {
    return (await this.store()).has(key);
  }

  /** A marker is an entry of the native store which says that a secret must exist. Undefined only if it is absent. */
  async marker(key: string): Promise<unknown> {
    try {
      return await this.storage.nativeStorage.getItem(key);
    } catch (error) {
      if (error instanceof AbsentKeyError) return undefined;
      throw error;
    }
  }

  async setMarker(key: string, value: unknown): Promise<void> {
    const noted = await this.marker(key).catch(() => undefined);
    if (noted !== value) await this.storage.nativeStorage.setItem(key, value);
  }

  /** Rejects with a `RefusedWriteError`. */
  async set(key: string, text: string): Promise<void> {
    const store = await this.store();
    this.latest.set(key, text);
    let hasTimedOut = false;
    const writing = store.set(key, text).catch(async (error: unknown) => {
      if (hasTimedOut) throw error; // a retry now could overwrite a newer write
      await this.certificateCache.clear().catch(() => undefined); // frees storage; the cache can be rebuilt
      await store.set(key, text);
    });
    try {
      await withTimeout(keystoreTimeout, writing);
    } catch (error) {
      hasTimedOut = error instanceof UnreachableError;
      if (hasTimedOut) writing.finally(() => this.restoreLatest(key, text)).catch(() => undefined);
      throw new RefusedWriteError(key, error);
    }
  }

  /**
   * Like `set`, but resolves only once the store gives the text back: it may drop a write without an error, or finish
   * it after the timeout.
   */
  async setAndReadBack(key: string, text: string): Promise<void> {
    try {
      await this.set(key, text);
    } catch (error) {
      const isLate = error instanceof RefusedWriteError && error.cause instanceof UnreachableError;
      if (isLate && (await askAgain(() => this.holds(key, text), Boolean))) return;
      throw error;
    }
    if (!(await this.holds(key, text))) {
      throw new RefusedWriteError(key, new Error('It does not give back what was written'));
    }
  }

  /** Whether the store gives this text back. False also when it does not answer. */
  async holds(key: string, text: string): Promise<boolean> {
    const stored = await withTimeout(keystoreTimeout, this.readBack(key)).catch(() => undefined);
    return stored === text;
  }

  /** Undefined also when the store does not answer. Unlike `holds`, it waits for all retries. */
  readBack(key: string): Promise<string | undefined> {
    return this.reading(key, () => this.get(key)).catch(() => undefined);
  }

  async remove(key: string): Promise<void> {
    this.latest.set(key, undefined);
    await withTimeout(keystoreTimeout, (await this.store()).remove(key));
  }

  async clear(): Promise<void> {
    for (const key of this.latest.keys()) this.latest.set(key, undefined);
    await withTimeout(keystoreTimeout, (await this.store()).clear());
  }

  /** Repeats the latest write or removal after a timed-out write has finished, since that may have undone it. */
  private async restoreLatest(key: string, lateText: string): Promise<void> {
    const text = this.latest.get(key);
    if (text === undefined) await this.remove(key);
    else if (text !== lateText) await this.set(key, text);
  }

  private store(): Promise<SecureStore> {
    return firstValueFrom(this.$opened);
  }
}
