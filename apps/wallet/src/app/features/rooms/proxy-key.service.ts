import { Injectable, inject } from '@angular/core';
import type { ProxyKeyStore } from '@zerlin/mivex-sdk';
import { PhraseStore } from '../../core/account/phrase-store';
import { SecretStore } from '../../core/account/secret-store';

/** Keeps the key that signs for the wallet in the rooms. It lies in the secure store, and nowhere else. */
@Injectable({ providedIn: 'root' })
export class ProxyKeyService implements ProxyKeyStore {
  private readonly phrase = inject(PhraseStore);
  private readonly secrets = inject(SecretStore);

  /** Undefined only when there is none: the rooms SDK then creates a new one. */
  get(name: string): Promise<string | undefined> {
    return this.secrets.reading(name, async () => {
      const key = await this.secrets.get(name);
      if (!key) await this.phrase.lookUp(); // throws if the store just returns nothing for every key
      return key;
    });
  }

  set(name: string, key: string): Promise<void> {
    return this.secrets.set(name, key);
  }

  remove(name: string): Promise<void> {
    return this.secrets.remove(name);
  }
}
