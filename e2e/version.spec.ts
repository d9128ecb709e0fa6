import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { journey } from './journey.ts';
import { openedAddresses } from './wallet.ts';

const installed = (version: string) => ({ App: { getInfo: () => ({ version, build: '1' }) } });

const storeVisits = (phone: Phone): number => openedAddresses(phone).length;

const tapOutside = ({ page }: Phone): Promise<void> => page.touchscreen.tap(5, 400);

/** Taps OK twice, to check that the alert stays open after a visit to the store. */
async function goToStoreTwice(phone: Phone): Promise<void> {
  for (const visits of [1, 2]) {
    await phone.page.getByRole('button', { name: 'OK' }).click();
    await expect.poll(() => storeVisits(phone)).toBe(visits);
  }
}

journey('An app that is too old to work leads to the store, and nowhere else', async ({ openWallet }) => {
  const phone = await openWallet('iphone', { plugins: installed('0.9.0') });
  const alert = phone.page.getByText('is not supported anymore');
  await alert.waitFor();

  await goToStoreTwice(phone);
  await tapOutside(phone);

  expect(await alert.isVisible()).toBe(true);
});

journey('An app that is merely old lets its user go on without the store', async ({ openWallet }) => {
  const phone = await openWallet('android', { plugins: installed('1.5.0') });
  const alert = phone.page.getByText('We recommend you update');

  await phone.page.getByRole('button', { name: 'Later' }).click();
  await alert.waitFor({ state: 'detached' });
  expect(storeVisits(phone)).toBe(0);

  await phone.page.reload();
  await goToStoreTwice(phone);
  await tapOutside(phone);
  await alert.waitFor({ state: 'detached' });
  expect(storeVisits(phone)).toBe(2);
});

journey('An app learns of a new version though the web view has kept the old file', async ({ openWallet, sandbox }) => {
  const older = { version: { required: '1.0.0', recommended: '1.0.0' } };
  const { share } = sandbox.services;
  share.fail('/walletVersion.json', () => ({ ios: older, android: older }));
  const { page } = await openWallet('android', { plugins: installed('1.5.0') });
  await expect.poll(() => share.asked('/walletVersion.json').length).toBe(1);
  await page.getByRole('heading', { name: 'Your collection', exact: true }).waitFor();
  share.heal();

  const address = page.url();
  await page.goto('about:blank');
  await page.goto(address);

  await page.getByText('We recommend you update').waitFor();
});
