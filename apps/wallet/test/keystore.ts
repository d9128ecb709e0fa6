import { vi } from 'vitest';
import { AbsentKeyError } from '../src/app/core/native/absent-key';
import { SecureStorage, type SecureStore } from '../src/app/core/native/secure-storage';

/** An in-memory secure store that survives a restart of the app within a test. */
export class Keystore implements SecureStore {
  readonly texts = new Map<string, string>();
  readonly secureDevice = vi.fn();
  readonly provider = { provide: SecureStorage, useValue: { create: async () => this } };

  get = vi.fn(async (key: string): Promise<string> => {
    const text = this.texts.get(key);
    if (text === undefined) throw new AbsentKeyError(key);
    return text;
  });

  has = async (key: string): Promise<boolean> => this.texts.has(key);

  set = vi.fn(async (key: string, text: string): Promise<void> => {
    this.texts.set(key, text);
  });

  remove = vi.fn(async (key: string): Promise<void> => void this.texts.delete(key));

  clear = vi.fn(async (): Promise<void> => this.texts.clear());
}
