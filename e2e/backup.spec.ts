import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { journey } from './journey.ts';
import { phraseOn, unlock, walletOn } from './wallet.ts';

const longPhrase = `${'abandon '.repeat(23)}art`;

/** Chooses words in the order given, of those that are left. */
async function choose({ page }: Phone, words: string[]): Promise<void> {
  const left = page.locator('app-backup-viewer2 .words');
  for (const word of words) await left.getByRole('button', { name: word, exact: true }).first().click();
}

describe('The recovery phrase is written down', () => {
  journey('and put in its order again, which counts as a backup', async ({ openWallet }) => {
    const phone = await openWallet('android');
    const { page } = phone;
    await unlock(phone, '/home-backup');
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
    await choose(phone, words.slice(10));
    await page.getByRole('button', { name: 'Back to my NFT' }).click();
    await expect.poll(() => new URL(page.url()).pathname).toBe('/tab/brand-list');

    await phone.follow('/home-backup');
    await page.getByRole('button', { name: 'Restart backup manually' }).waitFor();
    const records = JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!) as unknown[];
    expect(records).toMatchObject([{ address: await walletOn(phone), type: 'manual', isBackedUp: true }]);
    expect(phone.errors).toEqual([]);
  });

  journey('however long it is', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    const { page } = phone;
    await walletOn(phone);
    phone.memory.secrets.set('ZerlinKeyStore_mnemonic', longPhrase);
    await unlock(phone, '/backup-viewer');
    await page.getByRole('button', { name: 'See your 24 words authentification' }).click();
    await page.getByText('#24 art', { exact: true }).waitFor();
    await page.getByRole('button', { name: 'My list is properly saved' }).click();

    await choose(phone, longPhrase.split(' '));
    await page.getByRole('heading', { name: 'Correct' }).waitFor();
  });
});
