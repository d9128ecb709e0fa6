import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { dapps } from './dapps.ts';
import { journey } from './journey.ts';
import { looks, startTransferToAddress } from './looks.ts';
import { chooseFromMenu, openOwnBag, slideToClaim } from './passport.ts';
import {
  keepToasts,
  loaderGone,
  openLink,
  otherWallet,
  pathOf,
  pressBackKey,
  pullDown,
  see,
  tap,
  typeLink,
  unlock,
} from './wallet.ts';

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

journey('The back key closes a dialog also while a toast is shown', async ({ openWallet, sandbox }) => {
  const { phone } = await openOwnBag(openWallet, sandbox);
  await keepToasts(phone);
  await chooseFromMenu(phone, 'Declare missing');
  (await sandbox.chain('mainnet')).front.fail('eth_sendRawTransaction', new Error('refused'));
  await phone.page.getByRole('switch').click();
  await see(phone, 'An error occured');
  await loaderGone(phone);

  await pressBackKey(phone);
  await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
  await see(phone, 'You are the owner');
});

journey('The back key refuses what an app asks', async ({ openWallet, server }) => {
  const phone = await openWallet('android');
  const dapp = await dapps.version1(server.url);
  await typeLink(phone, dapp.uri);
  await see(phone, 'Wallet Connect compatible');

  await pressBackKey(phone);
  await expect(dapp.session).rejects.toBeDefined();
});

/** What an owner sends from a dialog, and what the dialog leads to. */
const sent = {
  deletion: {
    flips: ['deletePassport'],
    async send(phone: Phone) {
      await chooseFromMenu(phone, 'Delete');
      await tap(phone, 'Delete');
    },
    end: 'It seems that you have nothing in your wallet',
  },
  transfer: {
    flips: looks.redesigned.flips!,
    async send(phone: Phone) {
      await startTransferToAddress(phone, otherWallet);
      await tap(phone, 'Next');
      await tap(phone, 'Confirm transfer');
    },
    end: 'You successfully transferred your NFT!',
  },
};

journey.for(['deletion', 'transfer'] as const)(
  'Nothing closes the dialog of a %s that is being sent',
  async (what, { openWallet, sandbox }) => {
    const { flips, send, end } = sent[what];
    const { phone } = await openOwnBag(openWallet, sandbox, { flips });
    const chain = await sandbox.chain('mainnet');
    sandbox.services.indexing.fail('/multichain/:chainType/contract/:contract/:event', 500); // the watcher stays blind
    await chain.mineEachTransaction(false);
    await send(phone);
    await expect.poll(() => chain.front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);

    await pressBackKey(phone);
    await pressBackKey(phone);
    await phone.page.keyboard.press('Escape');
    await phone.page.mouse.click(195, 20);
    await pullDown(phone, (await phone.page.locator('ion-modal .ion-page').boundingBox())!.y + 10);
    await chain.mine();
    await see(phone, end);
  },
);

journey.for(['deletion', 'transfer'] as const)(
  'A link that comes during a %s leads to its passport, where it can be claimed',
  async (what, { openWallet, sandbox }) => {
    const { flips, send } = sent[what];
    const watch = await (await sandbox.brand('mainnet')).mint();
    const { phone } = await openOwnBag(openWallet, sandbox, { flips });
    const chain = await sandbox.chain('mainnet');
    await chain.mineEachTransaction(false);
    await send(phone);
    await expect.poll(() => chain.front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);

    await openLink(phone, watch.link);
    await expect.poll(() => pathOf(phone)).toContain(watch.id);
    const dialog = phone.page.locator('ion-modal');
    expect(await dialog.count()).toBe(1);
    await chain.mineEachTransaction(true);
    await chain.mine();
    await dialog.waitFor({ state: 'detached' });
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');
  },
);
