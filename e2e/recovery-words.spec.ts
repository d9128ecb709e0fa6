import type { Device, Phone } from '@zerlin/sandbox/phone';
import { mnemonicToAccount } from 'viem/accounts';
import { describe, expect } from 'vitest';
import { newOwner, noBackup, type Owner } from './device-content.ts';
import { journey, type OpenWallet } from './journey.ts';
import {
  enterPin,
  enterWords,
  longPhrase,
  openSettings,
  otherPhrase,
  otherWallet,
  pathOf,
  phraseOn,
  pressBackKey,
  see,
  tap,
  walletOn,
} from './wallet.ts';

/** Starts the wallet at a page that asks for the PIN, and enters it. */
async function openUnlocked(
  openWallet: OpenWallet,
  path: string,
  { device = 'android', owner = newOwner('4711') }: { device?: Device; owner?: Owner } = {},
): Promise<Phone> {
  const phone = await openWallet(device, { ...noBackup, owner, path });
  await enterPin(phone);
  return phone;
}

/** Chooses words in the order given, after those that are chosen already. */
async function choose({ page }: Phone, words: string[], count = 0): Promise<void> {
  const left = page.locator('app-backup-viewer2 .words');
  const chosen = page.locator('app-backup-viewer2 app-chosen-words li');
  for (const [index, word] of words.entries()) {
    await left.getByRole('button', { name: word, exact: true }).first().click();
    await chosen.nth(count + index).waitFor(); // the words that are left move up
  }
}

describe('The recovery phrase is written down', () => {
  journey('and put in its order again, which counts as a backup', async ({ openWallet }) => {
    const phone = await openUnlocked(openWallet, '/home-backup');
    const { page } = phone;
    await page.getByRole('button', { name: 'Start back up manually' }).click();
    await page.getByRole('button', { name: 'See your 12 words authentification' }).click();

    const words = phraseOn(phone).split(' ');
    for (const [index, word] of words.entries())
      await page.getByText(`#${index + 1} ${word}`, { exact: true }).waitFor();
    await page.getByRole('button', { name: 'My list is properly saved' }).click();

    // The last two are chosen the wrong way round, and taken back.
    await choose(phone, [...words.slice(0, 10), words[11]!, words[10]!]);
    await page.getByText('Wrong mnemonic order').waitFor();
    await page.getByRole('button', { name: 'take back' }).click();
    await page.getByRole('button', { name: 'take back' }).click();
    await choose(phone, words.slice(10), 10);
    await page.getByRole('button', { name: 'Back to my NFT' }).click();
    await expect.poll(() => new URL(page.url()).pathname).toBe('/tab/brand-list');

    await phone.follow('/home-backup');
    await page.getByRole('button', { name: 'Restart backup manually' }).waitFor();
    const records = JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!) as unknown[];
    expect(records).toMatchObject([{ address: await walletOn(phone), type: 'manual', isBackedUp: true }]);
    expect(phone.errors).toEqual([]);
  });

  journey('however long it is, also while the wallet can’t connect', async ({ openWallet, sandbox }) => {
    sandbox.services.contracts.fail('*', 500);
    const owner = { phrase: longPhrase, address: mnemonicToAccount(longPhrase).address, pin: '4711' };
    const phone = await openUnlocked(openWallet, '/backup-viewer', { device: 'iphone', owner });
    const { page } = phone;
    await page.getByRole('button', { name: 'See your 24 words authentification' }).click();
    await page.getByText('#24 art', { exact: true }).waitFor();
    await page.getByRole('button', { name: 'My list is properly saved' }).click();

    await choose(phone, longPhrase.split(' '));
    await page.getByRole('heading', { name: 'Correct' }).waitFor();
    const records = (): string => phone.memory.preferences.get('hasBackupStatusKey')!;
    await expect.poll(records).toContain(`"address":"${owner.address}","type":"manual"`);
  });
});

journey('Back leads out of the recovery words once the session has locked', async ({ openWallet }) => {
  const phone = await openWallet('android', { owner: newOwner('4711'), hasClock: true });
  const { page } = phone;
  await openSettings(phone);
  await tap(phone, 'Backup current wallet');
  await enterPin(phone);
  await tap(phone, 'Restart backup manually');
  await tap(phone, 'See your 12 words authentification');
  await see(phone, /^#12 /);
  await page.clock.fastForward('05:00');

  await page.locator('app-backup-viewer1').getByRole('button', { name: 'Back' }).click();
  await see(phone, 'Change pin code');
  expect(pathOf(phone)).toBe('/tab/setting');
  await pressBackKey(phone);
  await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
  expect(await page.locator('app-auth').count()).toBe(0);
});

describe('A wallet is restored from its words', () => {
  journey('when its owner confirms', async ({ openWallet }) => {
    const phone = await openUnlocked(openWallet, '/home-import');
    const { page } = phone;
    const phrase = phraseOn(phone);
    await page.getByRole('button', { name: 'Start import manually' }).click();
    await page.getByText('Backup words missing: 12').waitFor();
    const words = otherPhrase.split(' ');
    await enterWords(phone, words.slice(0, 6).join(' '));
    const field = page.getByRole('searchbox');
    await expect.poll(() => field.inputValue()).toBe(''); // the field is emptied a moment after a word is chosen
    await field.focus();
    await page.evaluate(async () => {
      for (const letter of 'wor') {
        document.execCommand('insertText', false, letter);
        await new Promise((resolve) => setTimeout(resolve)); // faster than a slow phone draws
      }
    });
    await phone.send('App', 'pause'); // the owner looks the next word up in another app
    await phone.send('App', 'resume');
    await page.keyboard.type('th');
    await tap(phone, /^worth$/);
    await enterWords(phone, [...words.slice(7, 11), 'zoo'].join(' '));
    await page.getByText('Your passphrase is invalid.').waitFor();
    await page.getByRole('button', { name: 'take back' }).click();
    await page.getByText('Backup words missing: 1').waitFor();
    await enterWords(phone, 'yellow');

    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.getByRole('heading', { name: 'Confirm import' }).waitFor();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await page.getByRole('heading', { name: 'Confirm import' }).waitFor({ state: 'detached' });
    expect(phraseOn(phone)).toBe(phrase);

    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.getByRole('button', { name: 'Confirm Import' }).click();
    await expect.poll(() => new URL(page.url()).pathname).toBe('/tab/brand-list');
    expect([phraseOn(phone), await walletOn(phone)]).toEqual([otherPhrase, otherWallet]);
    const records = JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!) as unknown[];
    expect(records).toMatchObject([{ address: otherWallet, type: 'manual', isBackedUp: true }]);
    expect(phone.errors).toEqual([]);
  });

  journey(
    'but not over one that owns something and has no backup, unless its owner says so: then nothing is left of it',
    async ({ openWallet, sandbox }) => {
      const owner = newOwner('4711');
      await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
      const phone = await openUnlocked(openWallet, '/home-import', { owner });
      const { page } = phone;
      await page.getByRole('button', { name: 'Start import manually' }).click();
      await page.getByText('your NFT will be lost forever').waitFor();
      await page.getByRole('button', { name: 'Cancel' }).click();
      await page.getByRole('alertdialog').waitFor({ state: 'detached' });
      expect(new URL(page.url()).pathname).toBe('/home-import');

      await page.getByRole('button', { name: 'Start import manually' }).click();
      await page.getByRole('button', { name: 'I know what I am doing' }).click();
      await page.getByText('Backup words missing: 12').waitFor();

      const cached = () => [...phone.memory.preferences.keys()].filter((key) => key.startsWith(owner.address));
      expect(cached()).not.toEqual([]);
      await enterWords(phone, otherPhrase);
      await page.getByRole('button', { name: 'Confirm' }).click();
      await page.getByRole('button', { name: 'Confirm Import' }).click();
      await expect.poll(() => new URL(page.url()).pathname).toBe('/tab/brand-list');
      expect(cached()).toEqual([]);
    },
  );

  journey('and a double tap on Confirm opens one dialog', async ({ openWallet }) => {
    const phone = await openUnlocked(openWallet, '/backup-import');
    const { page } = phone;
    await enterWords(phone, otherPhrase);
    await page.locator('ion-button', { hasText: 'Confirm' }).evaluate((button: HTMLElement) => {
      button.click();
      button.click(); // before the confirmation dialog has opened
    });
    await page.getByRole('button', { name: 'Confirm Import' }).last().click();

    await page.waitForURL('**/tab/brand-list');
    await expect.poll(() => page.locator('ion-modal').count()).toBe(0);
  });

  journey('also by 24 of them', async ({ openWallet }) => {
    const phone = await openUnlocked(openWallet, '/backup-import', { device: 'iphone' });
    const { page } = phone;
    await enterWords(phone, longPhrase);
    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.getByRole('button', { name: 'Confirm Import' }).click();
    await expect.poll(() => phraseOn(phone)).toBe(longPhrase);
  });

  journey('and the one on the phone stays when the new one can’t be stored', async ({ openWallet }) => {
    const phone = await openUnlocked(openWallet, '/backup-import');
    const { page } = phone;
    const phrase = phraseOn(phone);
    await enterWords(phone, otherPhrase);
    const loader = page.locator('app-loader .shown');
    const loaders: number[] = [];
    phone.plugins['SecureStorage']!['internalSetItem'] = async () => {
      loaders.push(await loader.count());
      throw new Error('Not now');
    };
    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.getByRole('button', { name: 'Confirm Import' }).click();

    await page.getByText('An error occured. Please try again later.').waitFor();
    expect(loaders[0]).toBe(1); // nobody can go on in the old wallet while the new one is stored
    expect(phraseOn(phone)).toBe(phrase);
  });
});
