import { TestBed } from '@angular/core/testing';
import { combineLatest, firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Keystore } from '../../../../test/keystore';
import { address, otherPhrase, phrase } from '../../../../test/wallets';
import { environment } from '../../../environments/environment';
import { encryptWithPassphrase } from '../helpers/passphrase-cipher';
import { AbsentKeyError } from '../native/absent-key';
import { NativeStorage } from '../native/native-storage';
import { FeatureFlipService } from '../platform/feature-flip.service';
import { PhraseStore } from './phrase-store';
import { RefusedWriteError, UnreadableStoreError } from './store-errors';
import { UserService } from './user.service';

let keystore: Keystore;
let user: UserService;

/** Restarts the app, keeping the phone's stores. */
async function start(): Promise<void> {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [keystore.provider] });
  user = TestBed.inject(UserService);
  await user.initSecureStorage();
}

beforeEach(async () => {
  localStorage.clear();
  keystore = new Keystore();
  await start();
});

describe('The recovery phrase', () => {
  const stored = (): Promise<string | undefined> => firstValueFrom(user.getMnemonic());

  it('is stored, found at the next start, and told again when the store is opened anew', async () => {
    expect(await stored()).toBeUndefined();
    await firstValueFrom(user.setMnemonic(phrase));
    await start();
    const seen: unknown[] = [];
    user.getMnemonic().subscribe((mnemonic) => seen.push(mnemonic));

    await vi.waitFor(() => expect(seen).toEqual([phrase]));
    await user.initSecureStorage();
    await vi.waitFor(() => expect(seen).toEqual([phrase, phrase]));
  });

  it.each([phrase.replace(/ yellow$/, ''), phrase.replace(/yellow$/, 'zoo'), phrase.toUpperCase(), ''])(
    'is no “%s”',
    async (text) => {
      await expect(firstValueFrom(user.setMnemonic(text))).rejects.toThrow('no possible to save mnemonic not valid');
      expect(keystore.set).not.toHaveBeenCalled();
    },
  );

  it('is kept when a new one can’t be written, and the write fails', async () => {
    await firstValueFrom(user.setMnemonic(phrase));
    keystore.set.mockRejectedValue(new Error('refused'));

    await expect(firstValueFrom(user.setMnemonic(otherPhrase))).rejects.toThrow(RefusedWriteError);
    expect(await stored()).toBe(phrase);
  });

  it('stays when the app ends while another takes its place, also at the second try', async () => {
    await firstValueFrom(user.setMnemonic(phrase));
    keystore.set.mockImplementation(async (key, text) => {
      // An iPhone deletes the old text before it writes the new one.
      keystore.texts.delete(key);
      if (text === otherPhrase) return new Promise(() => undefined);
      keystore.texts.set(key, text);
    });
    user.setMnemonic(otherPhrase).subscribe();
    await vi.waitFor(() => expect(keystore.texts.has('mnemonic')).toBe(false));

    await start();
    expect(await stored()).toBe(phrase);

    keystore.set.mockReset().mockImplementation(async (key) => {
      keystore.texts.delete(key);
      return new Promise(() => undefined);
    });
    user.setMnemonic(otherPhrase).subscribe();
    await vi.waitFor(() => expect(keystore.set).toHaveBeenCalled());

    await start();
    expect(await stored()).toBe(phrase);
  });

  it('stays when the store takes another and does not give it back', async () => {
    await firstValueFrom(user.setMnemonic(phrase));
    keystore.set.mockImplementation(
      async (key, text) => void keystore.texts.set(key, text === otherPhrase ? 'legal' : text),
    );

    await expect(firstValueFrom(user.setMnemonic(otherPhrase))).rejects.toThrow(RefusedWriteError);
    expect(await stored()).toBe(phrase);
  });

  it('goes when another has taken its place', async () => {
    await firstValueFrom(user.setMnemonic(phrase));
    await firstValueFrom(user.setMnemonic(otherPhrase));

    expect([...keystore.texts]).toEqual([['mnemonic', otherPhrase]]);
  });

  it('gets the room that the certificate cache took', async () => {
    localStorage.setItem(`${address}/99/mainnet/messages/1`, '"Hello"');
    keystore.set.mockRejectedValueOnce(new Error('disk full'));

    await firstValueFrom(user.setMnemonic(phrase));

    expect(keystore.texts.get('mnemonic')).toBe(phrase);
    expect(Object.keys(localStorage).filter((key) => key.startsWith(address))).toEqual([]);
  });

  it('is waited for when the keystore fails for a moment', async () => {
    keystore.texts.set('mnemonic', phrase);
    keystore.get.mockRejectedValueOnce(new Error('busy'));

    expect(await stored()).toBe(phrase);
  });

  it('is not taken for absent when the keystore lost it, and no new PIN can be set then', async () => {
    await firstValueFrom(user.setMnemonic(phrase));
    await TestBed.inject(PhraseStore).remember(address);
    keystore.texts.clear();
    await start();

    await expect(stored()).rejects.toThrow(UnreadableStoreError);
    await expect(firstValueFrom(user.hasPinCode)).rejects.toThrow(UnreadableStoreError);
  });

  it('is absent again when the user had the store cleared, and nothing is left of the wallet', async () => {
    await firstValueFrom(user.setMnemonic(phrase));
    for (const key of ['pendingNfts', `${address}/99/mainnet/messages/1`]) localStorage.setItem(key, '[]');
    await firstValueFrom(user.setPinCode('0123'));
    keystore.clear.mockResolvedValue(); // as an Android whose keystore hides the PIN for a while

    await firstValueFrom(user.clearSecureStorage());

    expect(await stored()).toBeUndefined();
    expect([...keystore.texts.keys()]).toEqual([]);
    expect(Object.keys(localStorage)).toEqual([]);
  });

  it.each([phrase, ` ${phrase.toUpperCase().replaceAll(' ', '  ')}\n`])(
    'is recognised by its words, stored as “%s”',
    async (text) => {
      keystore.texts.set('mnemonic', text);

      expect(await firstValueFrom(user.isMnemonicStored(phrase))).toBe(true);
      expect(await firstValueFrom(user.isMnemonicStored(otherPhrase))).toBe(false);
      keystore.get.mockRejectedValue(new Error('locked'));
      await expect(firstValueFrom(user.isMnemonicStored(phrase))).rejects.toThrow(UnreadableStoreError);
    },
  );

  it('comes back out of its backup text, also as an earlier version has stored it', async () => {
    await expect(firstValueFrom(user.getEncryptedMnemonic())).rejects.toThrow('no recovery phrase');
    const asStored = ` ${phrase.toUpperCase().replace(' ', '  ')}\n`;
    keystore.texts.set('mnemonic', asStored);

    expect(await stored()).toBe(phrase);
    expect(await user.decryptMnemonic(await firstValueFrom(user.getEncryptedMnemonic()))).toBe(phrase);
    expect(await user.decryptMnemonic(encryptWithPassphrase(asStored, environment.backupSecret))).toBe(phrase);
    expect(await user.decryptMnemonic('damaged')).toBeUndefined();
  });

  describe('of the first version', () => {
    const record = (mnemonic: unknown): string => JSON.stringify({ signingKey: { mnemonic } });

    it('is taken over, and kept where it was', async () => {
      keystore.texts.set('encryptedKey', record(phrase));

      expect(await stored()).toBe(phrase);
      expect([...keystore.texts]).toEqual([
        ['encryptedKey', record(phrase)],
        ['mnemonic', phrase],
      ]);
    });

    it('is returned even if its copy can’t be written', async () => {
      vi.spyOn(console, 'warn').mockReturnValue();
      keystore.texts.set('encryptedKey', record(phrase));
      keystore.set.mockRejectedValue(new Error('refused'));

      expect(await stored()).toBe(phrase);
    });

    it.each(['no JSON', '{}', 'null', record(12)])('is none in %s', async (text) => {
      keystore.texts.set('encryptedKey', text);

      expect(await stored()).toBeUndefined();
    });
  });
});

describe('The PIN', () => {
  it('is compared as text', async () => {
    expect(await firstValueFrom(user.hasPinCode)).toBe(false);
    await firstValueFrom(user.setPinCode('0123'));

    expect(await firstValueFrom(user.hasPinCode)).toBe(true);
    expect(await firstValueFrom(user.isPinCodeValid('0123'))).toBe(true);
    expect(await firstValueFrom(user.isPinCodeValid('123'))).toBe(false);
  });

  it.each<[string, () => Promise<unknown>]>([
    ['set', () => firstValueFrom(user.setPinCode('0123'))],
    ['read', () => (keystore.texts.set('pinCode', '0123'), firstValueFrom(user.hasPinCode))],
  ])('is not taken for absent once it has been %s', async (_, use) => {
    keystore.texts.set('mnemonic', phrase);
    await use();
    keystore.texts.delete('pinCode');
    await start();

    await expect(firstValueFrom(user.hasPinCode)).rejects.toThrow(UnreadableStoreError);
  });

  it('is read again when the keystore hides it once', async () => {
    keystore.texts.set('mnemonic', phrase).set('pinCode', '0123');
    keystore.get.mockRejectedValueOnce(new AbsentKeyError('pinCode'));

    expect(await firstValueFrom(user.hasPinCode)).toBe(true);
  });

  it('stays required when the phrase can’t be removed with it', async () => {
    keystore.texts.set('mnemonic', phrase);
    await firstValueFrom(user.setPinCode('0123'));
    keystore.texts.delete('pinCode');
    keystore.remove.mockResolvedValue();
    keystore.clear.mockResolvedValue();

    await expect(firstValueFrom(user.clearSecureStorage())).rejects.toThrow(RefusedWriteError);
    await expect(firstValueFrom(user.hasPinCode)).rejects.toThrow(UnreadableStoreError);
  });

  it('fails its caller when it can’t be written', async () => {
    keystore.set.mockRejectedValue(new Error('refused'));

    await expect(firstValueFrom(user.setPinCode('0123'))).rejects.toThrow(RefusedWriteError);
  });
});

it('notes one backup for each wallet and kind, in the order in which they first came', async () => {
  await Promise.all([
    firstValueFrom(user.setBackup(1, address, true, 'google', 'me@mail.example')),
    firstValueFrom(user.setBackup(2, address, true, 'manual', '')),
  ]);
  await firstValueFrom(user.setBackup(3, address, false, 'google'));

  expect(JSON.parse(localStorage.getItem('hasBackupStatusKey')!)).toEqual([
    { address, type: 'google', date: 3, isBackedUp: false },
    { address, type: 'manual', date: 2, isBackedUp: true },
  ]);
});

it.each([
  ['', {}, true],
  ['not ', { setItem: () => Promise.reject(new Error('QuotaExceededError')) }, false],
  ['not ', { flush: () => Promise.reject(new Error('The phone has no room for it')) }, false],
])('counts a launch, and tells that it is %sstored', async (_not, failure, isStored) => {
  localStorage.setItem('numOfAppLaunch', '"7"');
  Object.assign(TestBed.inject(NativeStorage), failure);

  expect(await user.incrementNumberOfAppLaunch()).toBe(isStored);
  expect(await firstValueFrom(user.$numberOfAppLaunch.get())).toBe(8);
});

it.each(['null', '{}', '[null]', '"moon"'])('reads the stored value %s as the default', async (json) => {
  for (const key of ['userChainType', 'hasBackupStatusKey', 'privacyPolicyStatus', 'numOfAppLaunch', 'featureFlips']) {
    localStorage.setItem(key, json);
  }
  const cells = [
    user.$chainType.get(),
    user.$backup.get(),
    user.hasAgreePrivacyPolicy.get(),
    user.$numberOfAppLaunch.get(),
    TestBed.inject(FeatureFlipService).$isFeatureFlip('googleBackup'),
  ];

  expect(await firstValueFrom(combineLatest(cells))).toEqual(['mainnet', [], false, 0, true]);
});
