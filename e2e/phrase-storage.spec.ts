import { workingPlugins } from '@zerlin/sandbox/phone';
import { mnemonicToAccount } from 'viem/accounts';
import { describe, expect, onTestFinished } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { enterPin, enterWords, otherPhrase, otherWallet, phraseOn, walletOn } from './wallet.ts';

const throwPluginError = (): never => {
  throw Object.assign(new Error('An OS error occurred'), { code: 'osError' });
};

/** An Android keystore that has no key for the stored texts: the plugin neither reads nor removes them. */
const hidingKeystore = {
  internalGetItem: () => ({ data: null }),
  internalRemoveItem: () => ({ success: false }),
  internalClearItemsWithPrefix: () => undefined,
};

describe('The wallet’s phrase', () => {
  journey('is made at the first start and stays the same', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    const address = await walletOn(phone);
    const phrase = phraseOn(phone);
    expect(phrase).toMatch(/^([a-z]+ ){11}[a-z]+$/);

    phone.memory.preferences.delete('walletAddress'); // as after a new installation
    await phone.page.reload();

    expect([await walletOn(phone), phraseOn(phone)]).toEqual([address, phrase]);
  });

  journey.for([
    ['refuses it', { SecureStorage: { internalSetItem: throwPluginError } }],
    ['has a full disk', { SecretsOnDisk: { save: throwPluginError } }],
    ['does not give it back', { SecureStorage: hidingKeystore }],
  ] as const)('is not used while the phone %s, and the user is told', async ([, plugins], { openWallet }) => {
    const phone = await openWallet('android', { plugins });
    await phone.page.getByText('Your new wallet could not be saved on this phone.').waitFor();
    expect([phraseOn(phone), phone.memory.preferences.get('walletAddress')]).toEqual([undefined, undefined]);

    Object.assign(phone.plugins, workingPlugins(phone.memory));
    await phone.page.getByRole('button', { name: 'Try again' }).click();
    await walletOn(phone);
    expect(phraseOn(phone)).toBeDefined();
  });

  journey('is not replaced when the keystore gives out nothing, and the user is told', async ({ openWallet }) => {
    const phone = await openWallet('android');
    const address = await walletOn(phone);
    const secrets = new Map(phone.memory.secrets);
    phone.memory.secrets.clear();
    phone.memory.preferences.delete('walletAddress'); // never written to a full disk
    await phone.page.reload();
    await phone.page.getByText('Your phone can no longer read the key to your wallet.').waitFor();
    expect(phraseOn(phone)).toBeUndefined();

    for (const [key, text] of secrets) phone.memory.secrets.set(key, text);
    await phone.page.getByRole('alertdialog').waitFor({ state: 'detached' }); // it closes by itself
    expect([await walletOn(phone), phraseOn(phone)]).toEqual([address, secrets.get('ZerlinKeyStore_mnemonic')]);
  });

  journey.for(['android', 'browser'] as const)(
    'can be restored on the %s when it is damaged',
    async (device, { openWallet }) => {
      const phone = await openWallet(device);
      const { page } = phone;
      const recorded = async () =>
        phone.memory.preferences.get('walletAddress') ?? page.evaluate(() => localStorage.getItem('walletAddress'));
      await expect.poll(recorded).toBeTruthy();
      if (device === 'browser') await page.evaluate(() => localStorage.setItem('mnemonic', 'legal winner tha'));
      else phone.memory.secrets.set('ZerlinKeyStore_mnemonic', 'legal winner tha');
      await page.reload();
      await page.getByText('Your phone can no longer read the key to your wallet.').waitFor();
      await page.getByRole('button', { name: 'New wallet' }).click();
      await page.getByRole('button', { name: 'Remove it' }).click();
      await page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();

      await phone.follow('/backup-import');
      await enterPin(phone, '04710471');
      await enterWords(phone, otherPhrase);
      await page.getByRole('button', { name: 'Confirm' }).click();
      await page.getByRole('button', { name: 'Confirm Import' }).click();
      await expect.poll(recorded).toBe(JSON.stringify(otherWallet));
    },
  );

  journey.for([
    ['refuses to open', throwPluginError],
    ['never opens', () => new Promise(() => undefined)],
  ] as const)('is waited for while the store %s', async ([, checkBiometry], { openWallet }) => {
    const phone = await openWallet('android', { plugins: { BiometricAuthNative: { checkBiometry } }, hasClock: true });
    const alert = phone.page.getByRole('alertdialog');
    await expect.poll(() => phone.calls.some(({ method }) => method === 'checkBiometry')).toBe(true);
    await phone.page.clock.fastForward(40_000);
    await alert.getByText('Your phone cannot open your wallet right now.').waitFor();
    expect(await alert.getByRole('button').allInnerTexts()).toEqual([expect.stringMatching(/try again/i)]);

    Object.assign(phone.plugins, workingPlugins(phone.memory));
    await alert.getByRole('button').click();
    await walletOn(phone);
  });

  journey('is made though the native store leaves a read unanswered', async ({ openWallet }) => {
    const get = ({ key }: { key: string }) =>
      key === 'userChainType' ? new Promise(() => undefined) : { value: null };

    const phone = await openWallet('android', { plugins: { Preferences: { get } }, hasClock: true });
    await expect.poll(() => phone.calls.some(({ plugin }) => plugin === 'SplashScreen')).toBe(true);
    await phone.page.clock.fastForward(10_000);
    await walletOn(phone);
  });

  journey('is made once when two tabs start together', async ({ browser, server }) => {
    const context = await browser.newContext();
    onTestFinished(() => context.close());
    const [page, other] = [await context.newPage(), await context.newPage()];
    // A phrase is made once the contract addresses have arrived: hold them until both tabs have asked.
    const held: (() => void)[] = [];
    await context.route('**/sandbox/contracts/**', async (route) => {
      await new Promise<void>((release) => held.push(release) >= 2 && held.forEach((each) => each()));
      await route.continue();
    });
    const written: string[] = [];
    await context.exposeFunction('notePhrase', (phrase: string) => written.push(phrase));
    // A slow disk: each tab looks before the other's write has arrived.
    await context.addInitScript(() => {
      const { setItem } = Storage.prototype;
      Storage.prototype.setItem = function (key, text) {
        if (key === 'mnemonic') {
          (window as unknown as { notePhrase(phrase: string): void }).notePhrase(text);
          for (const end = Date.now() + 250; Date.now() < end;);
        }
        setItem.call(this, key, text);
      };
    });

    await Promise.all([page.goto(server.url), other.goto(server.url)]);
    await other.waitForFunction(() => localStorage.getItem('walletAddress'));
    await page.evaluate(() => navigator.locks.request('recovery phrase', () => undefined)); // both tabs are done

    expect(written).toHaveLength(1);
    const address = await page.evaluate(() => localStorage.getItem('walletAddress'));
    expect(address).toBe(JSON.stringify(mnemonicToAccount(written[0]!).address));
  });

  journey.for([
    ['iphone', 'after a new installation'],
    ['android', 'after an update of a version that recorded no address'],
  ] as const)('is safe in the store of an %s that hides it at the first start %s', async ([device], { openWallet }) => {
    const owner = newOwner(); // the store holds the phrase, but the preferences tell nothing of it
    const plugins = { SecureStorage: { internalGetItem: () => ({ data: null }) } };
    const phone = await openWallet(device, { owner, preferences: { walletAddress: '' }, plugins });

    await phone.page.getByText('Your phone can no longer read the key to your wallet.').waitFor();
    expect(phraseOn(phone)).toBe(owner.phrase);

    Object.assign(phone.plugins, workingPlugins(phone.memory));
    await phone.page.getByRole('alertdialog').waitFor({ state: 'detached' }); // it closes by itself
    await expect.poll(() => phone.memory.preferences.get('walletAddress')).toBe(JSON.stringify(owner.address));
  });

  journey('gives way to a new one if an Android can never decrypt it again', async ({ openWallet }) => {
    const owner = newOwner();
    const written: string[] = [];
    const internalSetItem = ({ prefixedKey }: { prefixedKey: string }) => {
      written.push(prefixedKey);
      return new Promise(() => undefined);
    };
    const plugins = { SecureStorage: { ...hidingKeystore, internalSetItem } };
    const phone = await openWallet('android', { owner, preferences: { walletAddress: '' }, plugins });
    await phone.page.getByText('Your phone can no longer read the key to your wallet.').waitFor();
    await phone.page.getByRole('button', { name: 'New wallet' }).click();
    await phone.page.getByRole('button', { name: 'Remove it' }).click();
    await expect.poll(() => written).toContain('ZerlinKeyStore_mnemonic');

    Object.assign(phone.plugins, workingPlugins(phone.memory));
    await phone.page.reload(); // the app is killed before the new phrase is written

    expect(await walletOn(phone)).not.toBe(owner.address);
  });

  journey('is still there when the screen lock, once removed, is set again', async ({ openWallet }) => {
    let deviceIsSecure = true;
    const phone = await openWallet('android', {
      plugins: { BiometricAuthNative: { checkBiometry: () => ({ isAvailable: false, deviceIsSecure }) } },
    });
    const address = await walletOn(phone);
    const phrase = phraseOn(phone);
    deviceIsSecure = false;
    await phone.page.reload();
    await phone.page.getByRole('button', { name: 'Secure my device' }).click();
    await phone.page.getByRole('alertdialog').waitFor({ state: 'detached' });
    await phone.send('App', 'resume'); // still without a screen lock
    await phone.page.getByRole('button', { name: 'Secure my device' }).click();

    deviceIsSecure = true;
    const reads = phone.calls.length;
    await phone.send('App', 'resume');
    await expect.poll(() => phone.calls.slice(reads).map(({ method }) => method)).toContain('internalGetItem');
    expect([await walletOn(phone), phraseOn(phone)]).toEqual([address, phrase]);
  });

  journey('is kept, and the PIN saved, when the cache has filled the browser’s storage', async ({ openWallet }) => {
    const phone = await openWallet('browser');
    const { page } = phone;
    await page.waitForFunction(() => localStorage.getItem('walletAddress'));
    await page.evaluate(() => {
      const entry = `0x${'a'.repeat(40)}/99/mainnet/certificate/content/`;
      for (let size = 1_000_000, id = 0; size > 1; id++) {
        try {
          localStorage.setItem(entry + id, 'x'.repeat(size));
        } catch {
          size = Math.floor(size / 2);
        }
      }
    });
    const phrase = await page.evaluate(() => localStorage.getItem('mnemonic'));
    await phone.follow('/home-backup');
    await enterPin(phone, '04710471');
    await page.getByText('Backup your wallet', { exact: true }).first().waitFor();

    expect(await page.evaluate(() => [localStorage.getItem('pinCode'), localStorage.getItem('mnemonic')])).toEqual([
      '0471',
      phrase,
    ]);
  });
});
