import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import type { Address } from 'viem';
import { expect } from 'vitest';
import { showBadgesInOutage } from './badges.ts';
import { journey } from './journey.ts';
import { enterWords, otherPhrase, ownWithoutBackup, phraseOn, unlock, walletOn } from './wallet.ts';

const eventsRoute = '/multichain/:chainType/contract/:contract/:event';

/** Waits until the watcher has started `count` more polls, of three queries each. */
async function polls(count: number, { services: { indexing } }: Sandbox): Promise<void> {
  indexing.forget();
  await expect.poll(() => indexing.asked(eventsRoute).length, { timeout: 30_000 }).toBeGreaterThanOrEqual(3 * count);
}

const vibrations = ({ calls }: Phone): number => calls.filter(({ method }) => method === 'vibrate').length;

journey(
  'A certificate that a brand sends is announced once, and so is its message',
  async ({ openWallet, sandbox }) => {
    const brand = await sandbox.brand('norelle');
    const phone = await openWallet('android');
    const { page } = phone;
    // An hour ahead of the indexing API.
    await page.addInitScript(() => {
      const now = Date.now;
      Date.now = () => now() + 3_600_000;
    });
    const owner = (await walletOn(phone)) as Address;
    phone.memory.preferences.delete('transferToDate');
    await page.reload();
    await polls(1, sandbox);

    await brand.send(await brand.mint({ owner }));
    await page.getByText('You have received a new NFT').first().waitFor();
    await page.getByText('You received a new message').first().waitFor();
    await page.reload();
    await polls(2, sandbox); // a poll's events are announced before the next poll starts

    expect(vibrations(phone)).toBe(2); // one double vibration
    expect(phone.errors).toEqual([]);
  },
);

journey.for<[string, (phone: Phone, sandbox: Sandbox) => unknown, string]>([
  [
    'a certificate on another network',
    (phone, sandbox) => ownWithoutBackup(phone, sandbox, 'norelle'),
    'you have one NFT',
  ],
  [
    'an indexing API that fails',
    (_phone, { services }) => services.indexing.fail('/multichain/:chainType/nft/:owner/list', 'no JSON'),
    'we could not check',
  ],
])('An import over a wallet without backup warns of %s', async ([, prepare, warning], { openWallet, sandbox }) => {
  const phone = await openWallet('iphone');
  const { page } = phone;
  await prepare(phone, sandbox);
  await unlock(phone, '/home-import');

  await page.getByRole('button', { name: 'Start import manually' }).click();
  await page.getByText(warning).waitFor();
  expect(page.url()).toContain('/home-import');

  await page.getByRole('button', { name: 'I know what I am doing' }).click();
  await enterWords(phone, otherPhrase);
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Confirm Import' }).click();
  await expect.poll(() => phraseOn(phone)).toBe(otherPhrase);
});

journey('A link straight to the recovery words does not get past the warning', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  await ownWithoutBackup(phone, sandbox, 'norelle');
  const phrase = phraseOn(phone);
  await unlock(phone, '/backup-import');
  await enterWords(phone, otherPhrase);
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Confirm Import' }).click();

  const warning = page.getByRole('alertdialog', { name: 'Dangerous' });
  await warning.getByRole('button', { name: 'Cancel' }).click();
  await warning.waitFor({ state: 'detached' });
  expect(phraseOn(phone)).toBe(phrase);
});

journey('An outage of the badge service says so, and Retry reads again', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  await showBadgesInOutage(phone, sandbox);
  const message = page.getByText('Service unavailable!');
  await message.waitFor();

  sandbox.services.api.heal();
  await page.getByRole('button', { name: 'Retry' }).click();

  await message.waitFor({ state: 'detached' });
  await page.locator('img[src*="name=POAP"]').first().waitFor({ state: 'attached' }); // the logo in the identity
});
