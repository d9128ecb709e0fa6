import { workingPlugins, type Device, type Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { newOwner, type Owner } from './device-content.ts';
import { journey } from './journey.ts';
import { enterPin, keepInICloud, phraseOn } from './wallet.ts';

const lost = 'Your phone can no longer read the key to your wallet.';

const alertGone = ({ page }: Phone): Promise<void> => page.getByRole('alertdialog').waitFor({ state: 'detached' });

describe('A phrase that the phone hides at the start', () => {
  const comeBack = (phone: Phone): Promise<void> => phone.send('App', 'resume');
  const askForNewWallet = ({ page }: Phone): Promise<void> => page.getByRole('button', { name: 'New wallet' }).click();

  journey.for<[string, Device, (phone: Phone) => Promise<void>, (phone: Phone) => Promise<void>]>([
    ['the user comes back to the app', 'iphone', async () => undefined, comeBack],
    ['the user reads what a new wallet means', 'android', askForNewWallet, async () => undefined],
  ])('is used when it is back while %s', async ([, device, before, after], { openWallet }) => {
    const owner = newOwner('0471');
    const phone = await openWallet(device, {
      owner,
      plugins: { SecureStorage: { internalGetItem: () => ({ data: null }) } },
    });
    await phone.page.getByText(lost).waitFor();
    await before(phone);

    Object.assign(phone.plugins['SecureStorage']!, workingPlugins(phone.memory)['SecureStorage']);
    await after(phone);

    await alertGone(phone);
    await phone.page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();
    expect(phraseOn(phone)).toBe(owner.phrase);
  });
});

describe('An iPhone that was set up from the copy of another, without its keychain,', () => {
  const copied = ({ address }: Owner) => ({ walletAddress: JSON.stringify(address), hasPinCode: 'true' });

  journey('offers the backup once it is downloaded, and then a new PIN', async ({ openWallet }) => {
    const owner = newOwner();
    const phone = await openWallet('iphone', { preferences: copied(owner) });
    const { page } = phone;
    await page.getByText(lost).waitFor();

    keepInICloud(phone, owner);
    await page.getByText('your iCloud has a backup of it').waitFor();
    await page.getByRole('button', { name: 'Import my backup' }).click();

    await expect.poll(() => phraseOn(phone)).toBe(owner.phrase);
    await alertGone(phone);
    await phone.follow('/home-backup');
    await page.getByRole('status').filter({ hasText: 'Welcome to Zerlin Wallet!' }).waitFor();
    await enterPin(phone, '04710471');
    await page.getByText('Your wallet is backed up on your iCloud account').waitFor();
  });
});
