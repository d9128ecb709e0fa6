import { expect } from 'vitest';
import { journey } from './journey.ts';
import { pathOf, pressBackKey, see, unlock } from './wallet.ts';

journey('The back key closes a dialog, goes a page back, and leaves the app from the first', async ({ openWallet }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  const pressBack = () => pressBackKey(phone);
  const path = () => pathOf(phone);
  await unlock(phone, '/home-import');
  await page.getByRole('button', { name: 'Import my backup' }).click();
  await page.getByRole('dialog').waitFor();

  await pressBack();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(path()).toBe('/home-import');
  await pressBack();
  await expect.poll(path).toBe('/tab/brand-list');
  await see(phone, 'Your collection'); // the browser's URL changes before the router's
  expect(phone.calls.map(({ method }) => method)).not.toContain('minimizeApp');
  await pressBack();
  await expect.poll(() => phone.calls.map(({ method }) => method)).toContain('minimizeApp');
});
