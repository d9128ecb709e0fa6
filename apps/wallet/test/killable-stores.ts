import type { Provider } from '@angular/core';
import { vi } from 'vitest';
import { AbsentKeyError } from '../src/app/core/native/absent-key';
import { NativeStorage } from '../src/app/core/native/native-storage';
import { SecureStorage, type SecureStore } from '../src/app/core/native/secure-storage';

/** How one run of the app goes. The functions also get the time since its start, in ms. */
export interface Run {
  /** The app is killed when it starts the write after these. An iPhone's rewrite of a secret counts as two. */
  writes?: number;
  /** The time that the keystore takes for each answer, in ms. */
  delay?: number;
  /** The keystore answers "absent" for this secret, whatever it holds. */
  hides?: (key: string, time: number) => boolean;
  /** The keystore fails to decrypt this secret. */
  fails?: (key: string, time: number) => boolean;
  /** The keystore neither writes nor removes this secret, and reports no error. */
  drops?: (key: string, time: number) => boolean;
  /** The keystore opens, and then rejects every call. */
  isLocked?: (time: number) => boolean;
}

/**
 * A phone's keystore, plain store and web storage, for tests with a fake clock. They outlive the app, which can be
 * killed at any write: its later calls are never answered, and change nothing.
 */
export class KillableStores {
  readonly secrets = new Map<string, string>();
  /** The plain store: JSON texts. */
  readonly preferences = new Map<string, string>();
  readonly webStorage = new Map<string, string>();
  /** Resolves when the current run is killed. */
  killed = Promise.resolve();
  private readonly device: 'android' | 'iphone';

  constructor(device: 'android' | 'iphone' = 'android') {
    this.device = device;
  }

  /** Ends the current run and starts another. Returns the providers for `TestBed`. */
  start({ writes = Infinity, delay = 0, hides, fails, drops, isLocked }: Run = {}): Provider[] {
    vi.clearAllTimers(); // a killed app has no timeouts
    const startedAt = Date.now();
    const time = (): number => Date.now() - startedAt;
    let kill!: () => void;
    this.killed = new Promise((resolve) => (kill = resolve));
    const { killed } = this;
    const isCurrent = (): boolean => this.killed === killed && writes >= 0;

    /** False if the app is killed instead. */
    const write = (change: () => unknown): boolean => {
      if (isCurrent() && --writes < 0) kill();
      if (isCurrent()) change();
      return isCurrent();
    };
    const answer = async <T>(result: () => T): Promise<T> => {
      const value = isCurrent() ? result() : undefined;
      return isCurrent() ? (value as T) : new Promise(() => undefined);
    };
    const answerOfKeystore = async <T>(result: () => T): Promise<T> => {
      if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
      return answer(() => {
        if (isLocked?.(time())) throw new Error('The keystore is locked');
        return result();
      });
    };

    const { secrets, preferences, webStorage } = this;
    const keystore: SecureStore = {
      get: (key) =>
        answerOfKeystore(() => {
          const text = secrets.get(key);
          if (text && fails?.(key, time())) throw new Error('An OS error occurred');
          if (text === undefined || hides?.(key, time())) throw new AbsentKeyError(key);
          return text;
        }),
      has: (key) => answer(() => secrets.has(key)),
      set: (key, text) =>
        answerOfKeystore(() => {
          if (drops?.(key, time())) return;
          if (this.device === 'iphone' && secrets.has(key)) write(() => secrets.delete(key));
          write(() => secrets.set(key, text));
        }),
      remove: (key) => answerOfKeystore(() => void (drops?.(key, time()) || write(() => secrets.delete(key)))),
      clear: () => answerOfKeystore(() => [...secrets.keys()].forEach((key) => write(() => secrets.delete(key)))),
      secureDevice: async () => undefined,
    };

    const plainStore: Partial<NativeStorage> = {
      getItem: <T>(key: string) =>
        answer(() => {
          const text = preferences.get(key);
          if (text === undefined) throw new AbsentKeyError(key);
          return JSON.parse(text) as T;
        }),
      setItem: (key, value) => answer(() => (write(() => preferences.set(key, JSON.stringify(value))), value)),
      removeItem: (key) => answer(() => void write(() => preferences.delete(key))),
      keys: () => answer(() => [...preferences.keys()]),
      flush: () => answer(() => undefined),
    };

    vi.stubGlobal('localStorage', {
      getItem: (key: string) => webStorage.get(key) ?? null,
      setItem: (key: string, text: string) => void write(() => webStorage.set(key, text)),
      removeItem: (key: string) => void write(() => webStorage.delete(key)),
    });

    return [
      { provide: SecureStorage, useValue: { create: async () => keystore } },
      { provide: NativeStorage, useValue: plainStore },
    ];
  }
}

/** Lets all pauses and timeouts of a fake clock pass until the action is done. */
export async function settled<T>(action: Promise<T>): Promise<T> {
  let isPending = true;
  action.finally(() => (isPending = false)).catch(() => undefined);
  while (isPending) await vi.advanceTimersByTimeAsync(100);
  return action;
}
