import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { giveWatch } from './collection.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openOwnBag } from './passport.ts';
import {
  animate,
  enterPin,
  keepInICloud,
  loaderGone,
  openLink,
  openSettings,
  pathOf,
  phraseOn,
  see,
  tap,
  unlock,
  walletOn,
} from './wallet.ts';

/** The texts that a screen reader finds, in its order. */
async function textsHeard({ page }: Phone): Promise<string[]> {
  const devTools = await page.context().newCDPSession(page);
  const { nodes } = await devTools.send('Accessibility.getFullAXTree');
  const textsIn = (id: string): string[] => {
    const { role, name, ignored, childIds = [] } = nodes.find(({ nodeId }) => nodeId === id)!;
    return !ignored && role?.value === 'StaticText' ? [String(name?.value)] : childIds.flatMap(textsIn);
  };
  return textsIn(nodes[0]!.nodeId);
}

journey('A wallet is backed up with only a keyboard and a screen reader', async ({ openWallet }) => {
  const phone = await openWallet('android', { path: '/home-backup' });
  const { page } = phone;
  const focusedText = () => page.evaluate(() => document.activeElement?.textContent?.trim());
  const press = async (name: string): Promise<void> => {
    const button = page.getByRole('button', { name, exact: true }).first();
    await button.waitFor();
    for (let steps = 0; !(await button.evaluate((it) => it.matches(':focus'))); steps++) {
      if (steps > 40) throw new Error(`The keys don't lead to "${name}"`);
      await page.keyboard.press('Tab');
    }
    await page.keyboard.press('Enter');
  };

  await page.getByRole('dialog', { name: 'Pin Code' }).waitFor();
  await expect.poll(focusedText).toBe('Pin Code');
  for (const digit of '47114711') await press(digit);

  await expect.poll(focusedText).toBe('Backup your wallet');
  await press('Activate back up');
  await page.getByRole('dialog', { name: 'Google drive backup' }).waitFor();
  await press('OK');
  await press('Start back up manually');
  await press('See your 12 words authentification');
  await press('MY LIST IS PROPERLY SAVED');
  await walletOn(phone);
  for (const [index, word] of phraseOn(phone).split(' ').entries()) {
    await press(word);
    await page.locator('app-chosen-words li').nth(index).waitFor(); // the words that are left move up
  }
  await page.getByRole('dialog', { name: 'Correct' }).waitFor();
  await press('Back to my NFT');
  await expect.poll(focusedText).toBe('Your collection');
});

journey('A page can be read after a link has closed two dialogs at once', async ({ openWallet, sandbox }) => {
  const { mint } = await sandbox.brand('mainnet');
  const [watch, linked] = [await mint(), await mint()];
  const phone = await openWallet('android', { owner: newOwner() });
  await openLink(phone, watch.link);
  await tap(phone, 'Transparency');
  await tap(phone, 'Recycled steel');
  await see(phone, 'Visit the steelworks');
  expect(await phone.page.locator('ion-modal').count()).toBe(2);
  await expect.poll(() => textsHeard(phone)).not.toContain('One watchmaker'); // of the dialog below

  await openLink(phone, linked.link);

  await expect.poll(() => pathOf(phone)).toContain(`/${linked.id}/`);
  await phone.page.locator('ion-modal').first().waitFor({ state: 'detached' });
  await phone.page.getByRole('button', { name: 'Transparency' }).last().waitFor();
});

journey.for([
  ['a dialog', 'ion-popover', ['Import my backup']],
  ['an alert over a dialog', 'ion-alert', ['Import my backup', 'Yes, import my backed up wallet']],
] as const)(
  'A page that a link opens over %s is read from its heading',
  async ([, dialog, taps], { openWallet, sandbox }) => {
    const owner = newOwner();
    const { link } = await giveWatch(owner.address, sandbox);
    const phone = await openWallet('iphone', { ...noBackup, owner });
    keepInICloud(phone);
    await unlock(phone, '/home-import');
    await animate(phone, true); // or the dialog is gone before the page enters
    for (const name of taps) await tap(phone, name);
    await phone.page.locator(`${dialog} :focus`).waitFor();

    await openLink(phone, link);

    await phone.page.locator('ion-popover').waitFor({ state: 'detached' });
    await phone.page.locator('h1:focus', { hasText: 'Meridian 36' }).waitFor();
  },
);

journey(
  'Behind the dialog on authenticity, which does not dim the page, only the dialog is heard',
  async ({ openWallet, sandbox }) => {
    const phone = await openWallet('iphone', { owner: newOwner() });
    await openLink(phone, (await (await sandbox.brand('mainnet')).mint()).link);
    await expect.poll(() => textsHeard(phone)).toContain('Transparency');

    await tap(phone, 'Authentic');

    await expect.poll(() => textsHeard(phone)).toContain('Issued by');
    await expect.poll(() => textsHeard(phone)).not.toContain('Transparency');
  },
);

const warning = 'This item has been declared stolen';
journey.for([
  ['legacy', ['Meridian 36', 'Authentic', warning, 'Get ownership']],
  ['redesigned', ['Meridian 36', 'Protocol certification', 'Authentic', warning, 'Get ownership']],
] as const)(
  'A newcomer hears what they are about to claim before the button, in the %s look',
  async ([look, texts], { openWallet, sandbox }) => {
    const { declareStolen, mint } = await sandbox.brand('mainnet');
    const certificate = await mint();
    await declareStolen(certificate);
    const phone = await openWallet('iphone', { flips: looks[look].flips });
    await openLink(phone, certificate.link);
    await looks[look].leaveTour(phone);

    const heard = async () => (await textsHeard(phone)).filter((text) => texts.some((it) => it === text));
    await expect.poll(heard).toEqual(texts);
  },
);

journey.for(lookNames)(
  'An owner hears that the code is there, in the %s look',
  async (look, { openWallet, sandbox }) => {
    const { flips, showCode } = looks[look];
    const { phone } = await openOwnBag(openWallet, sandbox, { flips });
    await showCode(phone, 'Transfer');
    await expect.poll(() => textsHeard(phone)).toContain('QR code');
  },
);

journey.for(lookNames)(
  'Each page is read from its heading, also on the way back, in the %s look',
  async (name, { openWallet, sandbox }) => {
    const { flips = [], listFlips = [] } = looks[name];
    const isRedesigned = name === 'redesigned';
    const owner = newOwner('4711');
    const { mint, products, send } = await sandbox.brand('mainnet');
    const watch = await mint({ owner: owner.address });
    await mint({ owner: owner.address, content: products.bag });
    await (await sandbox.brand('mainnet', 'unapproved')).mint({ owner: owner.address });
    await send(watch);
    const messageFlips = isRedesigned ? ['newNotificationsPage'] : [];
    const phone = await openWallet('android', { owner, flips: [...flips, ...listFlips, ...messageFlips] });
    const { page } = phone;
    const hear = (heading: string) => page.locator('h1:focus', { hasText: heading }).waitFor();
    // The page that was left stays visible for a frame after the next one is heard.
    const heardPage = page.locator('.ion-page', { has: page.locator('h1:focus') }).last();
    const open = (text: string) => heardPage.locator('button', { hasText: text }).first().click();

    await hear('Your collection');
    await open('Halden & Roe');
    await hear('Halden & Roe');
    await open('Meridian 36');
    await hear('Meridian 36');
    await page.goBack();
    await hear('Halden & Roe');
    await page.getByRole('tab', { name: 'Notif' }).click();
    await hear('Notifications');
    await open('Meridian 36');
    await hear(isRedesigned ? 'Meridian 36' : 'Messages');
    await page.goBack();
    await hear('Notifications');

    await openSettings(phone);
    await hear('Settings');
    await tap(phone, 'Import wallet');
    await enterPin(phone);
    await hear('Import wallet');
    await page.goBack();
    await hear('Settings');
  },
);

journey('The icons of the redesigned passport can be heard', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const brand = await sandbox.brand('mainnet');
  const watch = await brand.mint({ owner: owner.address });
  const gift = await (await sandbox.brand('mainnet', 'unapproved')).mint({ owner: owner.address });
  await brand.send(watch);
  const phone = await openWallet('android', { owner, flips: looks.redesigned.flips });
  const hear = (name: string) => phone.page.getByRole('button', { name, exact: true }).waitFor();

  await phone.follow(`/tab/brand-list/product-detail/mainnet/${watch.id}`);
  await hear('Protocol certification Authentic');
  await hear('Notifications Unread');
  await phone.follow(`/tab/brand-list/product-detail/mainnet/${gift.id}`);
  await hear('Protocol certification Not verified');
  await hear('Notifications');
});

journey.for(lookNames)(
  'An enlarged picture is a dialog, in the app and on the web, in the %s look',
  async (name, { openWallet, sandbox }) => {
    const { mint } = await sandbox.brand('mainnet');
    const owner = newOwner();
    const own = await mint({ owner: owner.address });
    const { id, passphrase } = await mint();
    const { flips } = looks[name];
    const phones = [
      await openWallet('android', { path: `/tab/brand-list/product-detail/mainnet/${own.id}`, owner, flips }),
      await openWallet('browser', { host: 'mainnet.localhost', path: `/${id},${passphrase}`, flips }),
    ];
    for (const phone of phones) {
      const { page } = phone;
      const opener = page.getByRole('button', { name: 'Enlarge the picture' });
      const viewer = page.getByRole('dialog', { name: 'Meridian 36' });
      await opener.and(page.locator(':enabled')).waitFor();
      await loaderGone(phone);
      await opener.press('Enter');
      await viewer.and(page.locator(':focus')).waitFor();
      await page.keyboard.press('Escape');
      await viewer.waitFor({ state: 'detached' });
      await opener.and(page.locator(':focus')).waitFor();
    }
  },
);
