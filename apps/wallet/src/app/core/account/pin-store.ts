import { Injectable, inject } from '@angular/core';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { storageKeys } from '../../../config/storage-keys';
import { PhraseStore } from './phrase-store';
import { SecretStore } from './secret-store';
import { UnreadableStoreError } from './store-errors';

const { pinCode, formerPinCode, hasPinCode } = storageKeys;
/** The marker's value while a PIN is being replaced. Only then does the copy of the old one open the wallet. */
const isBeingReplaced = 'replacing';

/** The PIN in the secure store. */
@Injectable({ providedIn: 'root' })
export class PinStore {
  private readonly phrase = inject(PhraseStore);
  private readonly secrets = inject(SecretStore);
  private isWriting = false;

  /** Undefined only when no PIN was ever set, which lets the user choose one. Rejects with a `SecureStoreError`. */
  read(): Promise<string | undefined> {
    return this.secrets.reading(pinCode, async () => {
      const pin = await this.secrets.get(pinCode);
      if (pin) {
        // Also ends a change that was interrupted by the app's end. A PIN that is still being written may not stay.
        if (!this.isWriting) void runInQueue(this, () => this.confirm());
        return pin;
      }
      const marker = await this.secrets.marker(hasPinCode);
      const former = await this.secrets.get(formerPinCode);
      if (former && marker === isBeingReplaced) return former;
      await this.phrase.lookUp(); // throws if the store just returns nothing for every key
      if (marker !== undefined || former) throw new UnreadableStoreError(pinCode);
      return undefined;
    });
  }

  /**
   * Resolves once the new PIN has been read back. If it rejects, the old one still holds, or there still is none. A PIN
   * that can't be read is replaced only for an owner who has given the recovery phrase.
   */
  async replace(pin: string, hasGivenPhrase = false): Promise<void> {
    this.isWriting = true;
    await runInQueue(this, () => this.write(pin, hasGivenPhrase)).finally(() => (this.isWriting = false));
  }

  private async write(pin: string, hasGivenPhrase: boolean): Promise<void> {
    const former = await this.read().catch((error: unknown) => {
      if (hasGivenPhrase && error instanceof UnreadableStoreError) return undefined;
      throw error;
    });
    if (former) await this.protect(former);
    try {
      await this.secrets.setAndReadBack(pinCode, pin);
    } catch (error) {
      await (former ? this.secrets.set(pinCode, former) : this.secrets.remove(pinCode)).catch(() => undefined);
      if (!(await this.secrets.holds(pinCode, pin))) throw error;
    }
    await this.confirm();
  }

  /** The app may be killed at any moment, and an iPhone deletes a text before it writes it. */
  private async protect(former: string): Promise<void> {
    if (!(await this.secrets.holds(formerPinCode, former))) await this.secrets.setAndReadBack(formerPinCode, former);
    await this.secrets.setMarker(hasPinCode, isBeingReplaced);
  }

  /** What fails here is retried at the next read of the PIN, or at its next change. */
  private async confirm(): Promise<void> {
    if ((await this.secrets.marker(hasPinCode).catch(() => undefined)) === true) return;
    await Promise.allSettled([this.secrets.setMarker(hasPinCode, true), this.secrets.remove(formerPinCode)]);
  }
}
