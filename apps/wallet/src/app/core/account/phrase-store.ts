import { Injectable, inject } from '@angular/core';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { firstValueFrom, timer } from 'rxjs';
import { storageKeys } from '../../../config/storage-keys';
import { addressOfPhrase } from './address-of-phrase';
import { loadPhraseCheck } from './phrase-check';
import { SecretStore, keystorePause } from './secret-store';
import { RefusedWriteError, UnreadableStoreError } from './store-errors';

interface FoundPhrase {
  mnemonic: string;
  /** Where it is stored. */
  key: string;
}

/** The recovery phrase in the secure store. Only `replace` and `remove` ever destroy one. */
@Injectable({ providedIn: 'root' })
export class PhraseStore {
  private readonly secrets = inject(SecretStore);
  /** A new phrase whose write failed or timed out. A retry reuses it, because a late write may still store it. */
  private unconfirmed?: string;
  /** The phrase last read in this run. It is used in place of the marker, which is set only once the wallet opens. */
  private lastSeen?: string;

  /** Undefined only when there never was a phrase. Rejects with a `SecureStoreError`. */
  async read(): Promise<string | undefined> {
    const found = await this.find();
    return found?.key === storageKeys.mnemonicV1 ? this.copyLegacy() : found?.mnemonic;
  }

  /** Stores the phrase from `generate` if there never was one. */
  async createIfAbsent(generate: () => string): Promise<void> {
    if (!this.unconfirmed && (await this.read())) return;
    await this.exclusively(async () => {
      const found = await this.findAfterPause();
      if (!found || found.mnemonic === this.unconfirmed) await this.write((this.unconfirmed ??= generate()));
      this.unconfirmed = undefined;
    });
  }

  /**
   * Keeps a copy of the old phrase until the new one has been read back, since the app may be killed at any moment. If
   * the old one can't be read, only the phrase of the same wallet is taken.
   */
  replace(mnemonic: string): Promise<void> {
    return this.exclusively(async () => {
      const { mnemonic: former, key } = (await this.findOrRestore(mnemonic)) ?? {};
      // Never rewrite the only copy: an iPhone deletes a text before it writes it.
      if (former && key !== storageKeys.formerMnemonic) await this.secrets.set(storageKeys.formerMnemonic, former);
      await this.write(mnemonic, former);
      this.lastSeen = mnemonic;
      if (!former) return;
      await this.secrets.remove(storageKeys.formerMnemonic).catch(() => undefined);
      // The flag was about the old wallet, and would suppress the backup reminder for the new one.
      if (former !== mnemonic) await this.secrets.remove(storageKeys.hasBackup).catch(() => undefined);
    });
  }

  /** Rejects if a phrase can still be read afterwards: Android reports no error when it has removed nothing. */
  async remove(): Promise<void> {
    for (const key of [storageKeys.mnemonicV1, storageKeys.formerMnemonic, storageKeys.mnemonic]) {
      await this.secrets.remove(key);
      if (await this.readBack(key)) throw new RefusedWriteError(key, new Error('It was not removed'));
    }
    this.lastSeen = undefined;
  }

  /** Like `read`, but never writes. Call it inside `SecretStore.reading`. */
  async lookUp(): Promise<FoundPhrase | undefined> {
    const isValid = await loadPhraseCheck();
    const isPhrase = (text: string | undefined): text is string => !!text && isValid(normalize(text));
    const current = await this.secrets.get(storageKeys.mnemonic);
    if (isPhrase(current)) {
      if (current !== this.unconfirmed) this.lastSeen = current;
      return { mnemonic: current, key: storageKeys.mnemonic };
    }

    // The former and the legacy phrase may belong to a replaced wallet, so they must match the marker if there is one.
    const marker = await this.expectedAddress();
    const isThisWallet = async (mnemonic: string): Promise<boolean> =>
      marker === undefined ? !current : marker === (await addressOfPhrase(mnemonic));
    const former = await this.secrets.get(storageKeys.formerMnemonic); // left by an interrupted `replace`
    if (isPhrase(former) && (await isThisWallet(former))) return { mnemonic: former, key: storageKeys.formerMnemonic };
    const legacy = phraseOfFirstVersion(await this.secrets.get(storageKeys.mnemonicV1));
    if (isPhrase(legacy) && (await isThisWallet(legacy))) return { mnemonic: legacy, key: storageKeys.mnemonicV1 };

    if (marker !== undefined || current || former || legacy) throw new UnreadableStoreError(storageKeys.mnemonic);
    return undefined;
  }

  /** The address of the wallet that this phone should hold. */
  private async expectedAddress(): Promise<unknown> {
    return this.lastSeen ? addressOfPhrase(this.lastSeen) : this.secrets.marker(storageKeys.walletAddress);
  }

  private find(): Promise<FoundPhrase | undefined> {
    return this.secrets.reading(storageKeys.mnemonic, () => this.lookUp());
  }

  /** Takes the phrase for the stored one if that can't be read and opens the same wallet. */
  private async findOrRestore(mnemonic: string): Promise<Partial<FoundPhrase> | undefined> {
    try {
      return await this.find();
    } catch (error) {
      const isSame = async () => (await this.expectedAddress()) === (await addressOfPhrase(mnemonic));
      if (error instanceof UnreadableStoreError && (await isSame())) return { mnemonic };
      throw error;
    }
  }

  /** The pause lets a failing keystore recover, and another tab's write reach this tab. */
  private async findAfterPause(): Promise<FoundPhrase | undefined> {
    await firstValueFrom(timer(keystorePause));
    return this.find();
  }

  /** Resolves with the wallet's phrase, which is not the legacy one if a second read finds a newer one. */
  private copyLegacy(): Promise<string | undefined> {
    return this.exclusively(async () => {
      const found = await this.findAfterPause();
      // The legacy record is kept, so nothing is lost if the copy fails.
      if (found?.key === storageKeys.mnemonicV1) {
        await this.write(found.mnemonic).catch((error: unknown) => console.warn('Phrase not copied', error));
      }
      return found?.mnemonic;
    });
  }

  /** Puts `former` back if the write fails or times out, or the store does not return what was written. */
  private async write(mnemonic: string, former?: string): Promise<void> {
    const key = storageKeys.mnemonic;
    try {
      await this.secrets.set(key, mnemonic);
      if ((await this.readBack(key)) === mnemonic) return;
      if (!former) await this.secrets.remove(key).catch(() => undefined);
      throw new RefusedWriteError(key, new Error('It does not give back what was written'));
    } catch (error) {
      if (former) await this.secrets.set(key, former).catch(() => undefined); // `formerMnemonic` still holds it
      throw error;
    }
  }

  private readBack(key: string): Promise<string | undefined> {
    return this.secrets.reading(key, () => this.secrets.get(key)).catch(() => undefined);
  }

  /** One writer at a time, across browser tabs too. Web Locks are missing on a page served without HTTPS. */
  private async exclusively<T>(task: () => Promise<T>): Promise<T> {
    return navigator.locks ? navigator.locks.request('recovery phrase', task) : runInQueue(this, task);
  }
}

/** The SDK opens a phrase whatever its letter case and white space. */
const normalize = (text: string): string => text.trim().toLowerCase().split(/\s+/).join(' ');

function phraseOfFirstVersion(record: string | undefined): string | undefined {
  try {
    const { signingKey } = JSON.parse(record ?? '') as { signingKey?: { mnemonic?: unknown } };
    return typeof signingKey?.mnemonic === 'string' ? signingKey.mnemonic : undefined;
  } catch {
    return undefined;
  }
}
