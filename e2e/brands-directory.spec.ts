/*
 * Opens the Brands tab and compares the names in its list, in the order shown, after sorting, a
 * change of network, and failed, malformed or empty answers. A last journey sends a request for a
 * brand that isn't listed. Each wallet is opened with `flips`, and answers are replaced before the
 * tab is opened, since that is when the list is read.
 */
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { loaderGone, openSettings, pathOf, pressBackKey, see, tap } from './wallet.ts';

const identities = '/identity/:network/identities';

/**
 * Doesn't wait for items: while the list is loading it gives an empty array. The first look at a
 * list therefore needs a poll or a visible text before it.
 */
const namesOn = ({ page }: Phone) => page.locator('app-zerlin-brands-list lib-brand-list-item').allInnerTexts();

const flips = ['brandsList'];
const openDirectory = ({ page }: Phone): Promise<void> => page.getByRole('tab', { name: 'Brands' }).click();

/**
 * Returns only once the sheet has gone, so that callers can read the list at once and the sheet
 * can't catch their next tap.
 */
async function sortBy({ page }: Phone, order: string): Promise<void> {
  await page.getByRole('button', { name: 'Sort by' }).click();
  await page.getByRole('radio', { name: order }).click();
  await page.locator('ion-action-sheet').waitFor({ state: 'hidden' });
}

journey('The directory lists the brands in three orders, and each leads to its page', async ({ openWallet }) => {
  const phone = await openWallet('android', { flips });
  await openDirectory(phone);
  // Orvel stands before Lumen Atelier here but after it by name, so the two orders can't be
  // confused.
  const byRelevance = ['Halden & Roe', 'Orvel', 'Lumen Atelier', 'Verlaine'];
  await expect.poll(() => namesOn(phone)).toEqual(byRelevance);

  const byName = ['Halden & Roe', 'Lumen Atelier', 'Orvel', 'Verlaine'];
  await sortBy(phone, 'A-Z');
  expect(await namesOn(phone)).toEqual(byName);
  await sortBy(phone, 'Z-A');
  // `toReversed` makes a copy, so `byName` can be used again below.
  expect(await namesOn(phone)).toEqual(byName.toReversed());

  await tap(phone, 'Orvel');
  await see(phone, 'A watchmaker by the lake');
  expect(pathOf(phone)).toMatch(/^\/brand-page\/0x/);
  await pressBackKey(phone);
  await expect.poll(() => pathOf(phone)).toBe('/tab/brands');
  // The chosen order must outlast the visit to a brand's page.
  expect(await namesOn(phone)).toEqual(byName.toReversed());
  await sortBy(phone, 'Relevance');
  expect(await namesOn(phone)).toEqual(byRelevance);
});

journey('Brands of another chain type don’t stand in for those that can’t be read', async ({ openWallet, sandbox }) => {
  // The preference is stored as JSON, so the string carries its own quotes.
  const phone = await openWallet('android', { flips, preferences: { userChainType: '"testnet"' } });
  await openDirectory(phone);
  // The testnet brands must have been shown first, or there would be nothing that could wrongly
  // remain after the switch.
  await see(phone, 'Orvel');
  await openSettings(phone);
  await phone.page.getByRole('combobox', { name: 'Network' }).selectOption('mainnet');

  sandbox.services.api.fail(identities, 500);
  await openDirectory(phone);
  await see(phone, 'The brands could not be loaded');
  expect(await namesOn(phone)).toEqual([]);
});

journey('A careless entry takes no other brand out of the directory', async ({ openWallet, sandbox }) => {
  // 40 hexadecimal digits, the length of a real address. Several entries share it, and none of
  // them may be dropped as a duplicate.
  const address = `0x${'ab'.repeat(20)}`;
  // Five of the seven entries survive. The malformed address and the null are left out, an
  // unusable name or missing data gets a substitute text, and the space before "zeta" is trimmed.
  sandbox.services.api.fail(identities, () => [
    { address, data: { name: ' zeta' } },
    { address: '../setting', data: { name: 'No address' } },
    { address, data: { name: { first: 'Orvel' }, pictures: 'none' } },
    null,
    { address, data: { name: 'Alpha' } },
    { address, data: null },
    { address, data: { name: 'beta' } },
  ]);
  const phone = await openWallet('iphone', { flips });
  await openDirectory(phone);

  await expect
    .poll(() => namesOn(phone))
    .toEqual(['zeta', 'Brand name not available', 'Alpha', 'Brand name not available', 'beta']);
  await sortBy(phone, 'A-Z');
  // Nameless brands come first. Sorted by their substitute text, they would stand after Alpha.
  expect(await namesOn(phone)).toEqual([
    'Brand name not available',
    'Brand name not available',
    'Alpha',
    'beta',
    'zeta',
  ]);

  // Going to another tab and back makes the directory ask again, and an empty list must not look
  // like a failure.
  sandbox.services.api.fail(identities, () => []);
  await phone.page.getByRole('tab', { name: 'Notif' }).click();
  await see(phone, 'any notifications yet');
  await openDirectory(phone);
  await see(phone, 'No brands yet');
});

journey('A user asks for the brand that they miss', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const phone = await openWallet('android', { owner, flips, hasClock: true });
  const { page } = phone;
  await openDirectory(phone);
  const { wallet } = sandbox.services;
  // Reads the record anew at each call, so it also counts requests that failed.
  const requests = () => wallet.asked('/brand/subscribe').map(({ body }) => body);

  await tap(phone, 'Tell us!');
  await tap(phone, 'Send');
  await see(phone, 'A brand name is required');
  expect(requests()).toEqual([]);

  // Fails a single request, so the second attempt succeeds without a call to `heal`.
  wallet.fail('*', 500, 1);
  const field = page.getByRole('textbox', { name: 'Brand name' });
  await field.fill('Fern & Co');
  await field.press('Enter');
  await see(phone, 'An error occured. Please try again later.');
  await tap(phone, 'OK');
  await loaderGone(phone);
  // A failed attempt must not cost the user what they typed.
  expect(await field.inputValue()).toBe('Fern & Co');

  await page.getByRole('button', { name: 'Send' }).dblclick();
  await see(phone, 'We will notify you when Fern & Co uses Zerlin.');
  // One body from the failed attempt and one from the double click, whose second click must send
  // nothing.
  expect(requests()).toEqual(Array(2).fill({ address: owner.address, brand: 'Fern & Co' }));

  // The thanks must still stand after three seconds and close without a tap once two more have
  // passed.
  await page.clock.runFor(3000); // the clock also goes on by itself
  expect(await page.getByText('Thanks you!').isVisible()).toBe(true);
  await page.clock.runFor(2000);
  await page.locator('app-ask-for-brand-dialog').waitFor({ state: 'detached' });
});
