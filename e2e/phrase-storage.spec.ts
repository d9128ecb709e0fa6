import { workingPlugins } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { journey } from './journey.ts';
import { phraseOn, walletOn } from './wallet.ts';

const throwPluginError = (): never => {
  throw Object.assign(new Error('An OS error occurred'), { code: 'osError' });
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
    await phone.page.reload();
    await phone.page.getByText('Your phone no longer gives out the key of your wallet.').waitFor();
    expect(phraseOn(phone)).toBeUndefined();

    for (const [key, text] of secrets) phone.memory.secrets.set(key, text);
    await phone.page.getByRole('button', { name: 'Try again' }).click();
    await phone.page.getByRole('alertdialog').waitFor({ state: 'detached' });
    expect([await walletOn(phone), phraseOn(phone)]).toEqual([address, secrets.get('ZerlinKeyStore_mnemonic')]);
  });

  journey('is safe in a keychain that is locked while the app starts', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    await walletOn(phone);
    const phrase = phraseOn(phone);
    phone.memory.preferences.clear(); // a reinstall clears the preferences but not the keychain
    phone.plugins['SecureStorage']!['internalGetItem'] = () => ({ data: null });
    await phone.page.reload();

    await phone.page.getByText('Your phone no longer gives out the key of your wallet.').waitFor();
    expect(phraseOn(phone)).toBe(phrase);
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
    for (const digit of '04710471') await page.getByRole('button', { name: digit, exact: true }).click();
    await page.getByText('Backup your wallet', { exact: true }).first().waitFor();

    expect(await page.evaluate(() => [localStorage.getItem('pinCode'), localStorage.getItem('mnemonic')])).toEqual([
      '0471',
      phrase,
    ]);
  });
});
