import { Injectable, inject } from '@angular/core';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { firstValueFrom, timer } from 'rxjs';
import { storageKeys } from '../../../config/storage-keys';
import { addressOfPhrase } from './address-of-phrase';
import { CertificateCache } from './certificate-cache';
import { loadPhraseCheck, normalizePhrase } from './phrase-check';
import { SecretStore, keystorePause } from './secret-store';
import { RefusedWriteError, UnreadableStoreError } from './store-errors';

interface FoundPhrase {
  mnemonic: string;
  /** The key in the secure store under which the phrase was found. Absent if it can't be read now. */
  key?: string;
}

/** The recovery phrase in the secure store. Only `replace` and `remove` ever destroy one. */
@Injectable({ providedIn: 'root' })
export class PhraseStore {
  private readonly secrets = inject(SecretStore);
  private readonly certificateCache = inject(CertificateCache);
  /** A new phrase whose write failed or timed out. A retry reuses it, because a late write may still store it. */
  private unconfirmed?: string;
  /** The phrase last read in this run. It is used in place of the marker, which is set only once the wallet opens. */
  private lastSeen?: string;

  /** Undefined only when there never was a phrase. Rejects with a `SecureStoreError`. */
  async read(): Promise<string | undefined> {
    const found = await this.find();
    if (found?.key !== storageKeys.mnemonicV1) return found?.mnemonic;
    // If a wallet was opened here before, the keystore may only hide a newer phrase, which the copy would overwrite.
    const hasOpened = (await this.secrets.marker(storageKeys.walletAddress)) !== undefined;
    return hasOpened ? found.mnemonic : this.copyLegacy();
  }

  /** Stores the phrase from `generate` if there never was one. */
  async createIfAbsent(generate: () => string): Promise<void> {
    if (!this.unconfirmed && (await this.read())) return;
    await this.exclusively(async () => {
      const found = await this.findAfterPause();
      if (!found || found.mnemonic === this.unconfirmed) {
        this.unconfirmed ??= generate();
        await this.write(storageKeys.mnemonic, this.unconfirmed);
      }
      this.unconfirmed = undefined;
    });
  }

  /**
   * Keeps a copy of the old phrase until the new one has been read back, since the app may be killed at any moment. If
   * the old one can't be read, only the phrase of the same wallet is taken.
   */
  replace(mnemonic: string): Promise<void> {
    return this.exclusively(async () => {
      const address = await addressOfPhrase(mnemonic);
      const { mnemonic: former, key } = (await this.findFormer(mnemonic, address)) ?? {};
      // Never rewrite the only copy: an iPhone deletes a text before it writes it.
      if (former && key !== storageKeys.formerMnemonic) await this.write(storageKeys.formerMnemonic, former);
      if (former && former !== mnemonic) {
        // A later start could take the legacy record for the wallet's phrase while the new one is hidden.
        const legacy = phraseOfFirstVersion(await this.secrets.readBack(storageKeys.mnemonicV1));
        if (legacy === former) await this.erase(storageKeys.mnemonicV1);
      }
      await this.write(storageKeys.mnemonic, mnemonic, former);
      this.lastSeen = mnemonic;
      await this.remember(address).catch(() => undefined); // retried at the next start
      await this.secrets.remove(storageKeys.formerMnemonic).catch(() => undefined);
    });
  }

  /** Also removes the wallet's certificates. Rejects if a phrase can still be read afterwards. */
  async remove(): Promise<void> {
    for (const key of [storageKeys.mnemonicV1, storageKeys.formerMnemonic, storageKeys.mnemonic]) await this.erase(key);
    this.lastSeen = undefined;
    for (const key of [storageKeys.pendingNfts, storageKeys.pendingNftsWallet]) localStorage.removeItem(key);
    await this.certificateCache.clear().catch(() => undefined);
  }

  /**
   * Records the wallet's address outside the secure store, so that a lost phrase is not mistaken for a first start. If
   * it is a new one, the cached certificates of the former wallet are deleted.
   */
  async remember(address: string): Promise<void> {
    const known = await this.secrets.marker(storageKeys.walletAddress).catch(() => undefined);
    if (known !== address) {
      await this.certificateCache.clear(address).catch(() => undefined);
      await this.secrets.setMarker(storageKeys.walletAddress, address);
    }
    // Android reports no error when its disk is too full for the marker, and the next start finds none.
    if (!localStorage.getItem(storageKeys.pendingNftsWallet)) {
      localStorage.setItem(storageKeys.pendingNftsWallet, address);
    }
  }

  /** Undefined only if no wallet was ever opened, or the user has removed it. */
  async rememberedAddress(): Promise<string | undefined> {
    const address = await this.secrets.marker(storageKeys.walletAddress);
    return address === undefined ? (localStorage.getItem(storageKeys.pendingNftsWallet) ?? undefined) : String(address);
  }

  /** Like `read`, but never writes. Call it inside `SecretStore.reading`. */
  async lookUp(): Promise<FoundPhrase | undefined> {
    const isPhrase = async (text: string): Promise<boolean> => (await loadPhraseCheck())(normalizePhrase(text));
    // An Android can lose the key of one text for good, and still decrypt a copy of it, so a failure counts only later.
    const reading = this.secrets.get(storageKeys.mnemonic);
    const current = await reading.catch(() => undefined);
    if (current && (await isPhrase(current))) {
      if (current !== this.unconfirmed) this.lastSeen = current;
      return { mnemonic: current, key: storageKeys.mnemonic };
    }

    // The former and the legacy phrase may belong to a replaced wallet, so they must match the expected address.
    const expected = await this.expectedAddress();
    if (expected === undefined) await reading; // if that has failed, nothing tells whether a copy is of this wallet
    const isThisWallet = async (mnemonic: string): Promise<boolean> =>
      expected === undefined ? !current : expected === (await addressOfPhrase(mnemonic));
    const former = await this.secrets.get(storageKeys.formerMnemonic); // left by an interrupted `replace`
    if (former && (await isPhrase(former)) && (await isThisWallet(former))) {
      return { mnemonic: former, key: storageKeys.formerMnemonic };
    }
    const legacyRecord = await this.secrets.get(storageKeys.mnemonicV1);
    const legacy = phraseOfFirstVersion(legacyRecord);
    if (legacy && (await isPhrase(legacy)) && (await isThisWallet(legacy))) {
      return { mnemonic: legacy, key: storageKeys.mnemonicV1 };
    }

    await reading;
    // Earlier versions recorded no address, so an Android keystore that gives out nothing looks like a first start.
    const isHidden =
      (await this.secrets.has(storageKeys.mnemonic)) ||
      (legacyRecord === undefined && (await this.secrets.has(storageKeys.mnemonicV1)));
    if (expected !== undefined || current || former || legacy || isHidden) {
      throw new UnreadableStoreError(storageKeys.mnemonic);
    }
    return undefined;
  }

  /** The address of the wallet that this phone should hold. */
  private expectedAddress(): Promise<string | undefined> {
    return this.lastSeen ? addressOfPhrase(this.lastSeen) : this.rememberedAddress();
  }

  private find(): Promise<FoundPhrase | undefined> {
    return this.secrets.reading(storageKeys.mnemonic, () => this.lookUp());
  }

  /** The phrase that `mnemonic` replaces. If that can't be read, it must be the same: it opens the same wallet. */
  private async findFormer(mnemonic: string, address: string): Promise<FoundPhrase | undefined> {
    try {
      return await this.find();
    } catch (error) {
      if (error instanceof UnreadableStoreError && (await this.expectedAddress()) === address) return { mnemonic };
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
      // The legacy record is kept, so nothing is lost if the copy fails. The newer phrase may only be hidden.
      const hasNewer = () => this.secrets.reading(storageKeys.mnemonic, () => this.secrets.has(storageKeys.mnemonic));
      if (found?.key === storageKeys.mnemonicV1 && !(await hasNewer())) {
        await this.write(storageKeys.mnemonic, found.mnemonic).catch((error: unknown) =>
          console.warn('Phrase not copied', error),
        );
      }
      return found?.mnemonic;
    });
  }

  /** Puts `former` back if the write fails or times out, or the store does not return what was written. */
  private async write(key: string, mnemonic: string, former?: string): Promise<void> {
    try {
      await this.secrets.set(key, mnemonic);
      if ((await this.secrets.readBack(key)) === mnemonic) return;
      if (!former) await this.secrets.remove(key).catch(() => undefined);
      throw new RefusedWriteError(key, new Error('It does not give back what was written'));
    } catch (error) {
      if (former) await this.secrets.set(key, former).catch(() => undefined); // `formerMnemonic` still holds it
      throw error;
    }
  }

  /** A phrase that stayed would open the removed wallet again. */
  private async erase(key: string): Promise<void> {
    await this.secrets.remove(key);
    if (await this.secrets.readBack(key)) throw new RefusedWriteError(key, new Error('It was not removed'));
  }

  /** One writer at a time, across browser tabs too. Web Locks are missing on a page served without HTTPS. */
  private async exclusively<T>(task: () => Promise<T>): Promise<T> {
    return navigator.locks ? navigator.locks.request('recovery phrase', task) : runInQueue(this, task);
  }
}

function phraseOfFirstVersion(record: string | undefined): string | undefined {
  try {
    const { signingKey } = JSON.parse(record ?? '') as { signingKey?: { mnemonic?: unknown } };
    return typeof signingKey?.mnemonic === 'string' ? signingKey.mnemonic : undefined;
  } catch {
    return undefined;
  }
}
