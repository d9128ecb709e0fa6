import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { parseEther, toHex, type Address } from 'viem';
import { describe, expect } from 'vitest';
import { badgeListed } from './badges.ts';
import { giveWatch, ownedList, reserve, storePendingBag } from './collection.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey, type OpenWallet } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openPassport, slideToClaim } from './passport.ts';
import { enterPin, keepInICloud, openLink, otherWallet, see, tap, unlock, walletOn } from './wallet.ts';

const notOnCollection = { path: '/faq' }; // an empty collection makes the offer itself

describe('A new iPhone whose owner has a backup in iCloud', () => {
  journey.for(lookNames)(
    'claims the watch of a link into the old wallet, though the keystore refuses it at first (%s)',
    async (look, { openWallet, sandbox }) => {
      const watch = await (await sandbox.brand('mainnet')).mint();
      const phone = await openWallet('iphone', { ...notOnCollection, flips: looks[look].flips });
      keepInICloud(phone);
      await openPassport(phone, watch);
      await slideToClaim(phone);
      await see(phone, 'Yes, import my backed up wallet');

      const keystore = phone.plugins['SecureStorage']!;
      const keep = keystore['internalSetItem']!;
      keystore['internalSetItem'] = (item) => {
        if (item.prefixedKey.toLowerCase().endsWith('mnemonic')) throw new Error('Not now');
        return keep(item);
      };
      await tap(phone, 'Yes, import my backed up wallet');
      await enterPin(phone, '47114711');
      await see(phone, 'An error occured. Please try again later.');
      await tap(phone, 'OK');
      keystore['internalSetItem'] = keep;
      await tap(phone, "I'm not sure what I am doing");
      await phone.page.locator('ion-popover').waitFor({ state: 'detached' });

      await slideToClaim(phone);
      await tap(phone, 'Yes, import my backed up wallet');
      await see(phone, 'Congratulations!');
      expect(await (await sandbox.chain('mainnet')).read('smartAsset', 'ownerOf', [watch.id])).toBe(otherWallet);
      await tap(phone, 'Continue');
      await see(phone, 'You are the owner');
    },
  );

  journey('claims a badge into the new wallet, if the owner wants that', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('iphone', notOnCollection);
    keepInICloud(phone);
    await openLink(phone, sandbox.services.badges.claimLink().link);
    await see(phone, 'Slide to claim the NFT');
    await slideToClaim(phone);
    await see(phone, 'Yes, import my backed up wallet');
    await phone.page.touchscreen.tap(10, 10);

    await tap(phone, "I'm not sure what I am doing");
    await see(phone, 'Congratulations!');
    expect(await walletOn(phone)).not.toBe(otherWallet);
  });

  journey('can go on although iCloud is full of entries that are no backups', async ({ openWallet }) => {
    const phone = await openWallet('iphone', notOnCollection);
    const names = Array.from({ length: 3000 }, (_, index) => `backup-0x${index}-${index}`);
    phone.memory.iCloud.set('backups', Object.fromEntries(names.map((name) => [name, 'damaged'])));
    await phone.follow('/tab/brand-list');
    await tap(phone, "I'm not sure what I am doing");
    await see(phone, 'It seems that you have nothing in your wallet');
  });

  journey('shows what the old wallet holds, once it is imported', async ({ openWallet, sandbox }) => {
    await (await sandbox.brand('mainnet')).mint({ owner: otherWallet });
    const phone = await openWallet('iphone', notOnCollection);
    keepInICloud(phone);
    await phone.follow('/tab/brand-list');
    await tap(phone, 'Yes, import my backed up wallet');
    await enterPin(phone, '47114711');

    await see(phone, 'Halden & Roe');
    expect(await walletOn(phone)).toBe(otherWallet);
    expect(phone.errors).toEqual([]);
  });
});

const giveCoins = async (owner: Address, { chain }: Sandbox): Promise<void> =>
  void (await (await chain('polygon')).answer('anvil_setBalance', [owner, toHex(parseEther('5000'))]));

journey.for<[string, typeof giveWatch | typeof giveCoins, string]>([
  ['a product that the indexing API has lost', giveWatch, 'you have one NFT'],
  ['nothing but money', giveCoins, 'there is money in it'],
])(
  'A wallet with %s is not offered another one, and warns of its loss',
  async ([, give, warning], { openWallet, sandbox }) => {
    const owner = newOwner();
    await give(owner.address, sandbox);
    const watch = await (await sandbox.brand('mainnet')).mint();
    sandbox.services.indexing.fail(ownedList, () => []);
    const phone = await openWallet('iphone', { ...noBackup, ...notOnCollection, owner });
    keepInICloud(phone);
    await unlock(phone, '/home-import');
    await tap(phone, 'Import my backup');
    await tap(phone, 'Yes, import my backed up wallet');
    await see(phone, 'Dangerous');
    await see(phone, warning);
    const answers = phone.page.getByRole('alertdialog').getByRole('button');
    const weights = answers.evaluateAll((buttons) => buttons.map((button) => getComputedStyle(button).fontWeight));
    expect(await weights, 'Cancel is bold, as in the iPhone’s own questions').toEqual(['700', '400']);
    await tap(phone, 'Cancel');

    await openPassport(phone, watch);
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');
    expect(await (await sandbox.chain('mainnet')).read('smartAsset', 'ownerOf', [watch.id])).toBe(owner.address);
  },
);

journey.for<[string, (wallet: Address, sandbox: Sandbox) => Promise<unknown>]>([
  [
    'while nodes are silent',
    async (_wallet, { chain }) => {
      for (const name of ['ethereum', 'polygon', 'mainnet'] as const) (await chain(name)).front.fail('*', 'silent');
    },
  ],
  ['although a stranger has reserved an id in its name', (wallet, sandbox) => reserve(7111, wallet, sandbox)],
])('A newcomer gets the old wallet back without a warning %s', async ([, prepare], { openWallet, sandbox }) => {
  const phone = await openWallet('iphone', notOnCollection);
  keepInICloud(phone);
  await prepare(await walletOn(phone), sandbox);
  await phone.follow('/tab/brand-list');
  await tap(phone, 'Yes, import my backed up wallet');
  await enterPin(phone, '47114711');
  await expect.poll(() => walletOn(phone)).toBe(otherWallet);
});

describe('No backup is offered, and an import asks first, if the wallet seems empty', () => {
  const outlastClaim = async (phone: Phone, isSent: () => unknown): Promise<void> => {
    await slideToClaim(phone);
    await expect.poll(isSent).toBeTruthy();
    await phone.page.clock.runFor(100_000);
    await see(phone, 'Your claim is not confirmed yet');
    await tap(phone, 'OK');
  };
  const roads: Record<string, (openWallet: OpenWallet, sandbox: Sandbox) => Promise<Phone>> = {
    async 'and the chain has not confirmed a claim'(openWallet, { brand, chain }) {
      const watch = await (await brand('mainnet')).mint();
      const phone = await openWallet('iphone', { ...notOnCollection, hasClock: true });
      await openPassport(phone, watch);
      const mainnet = await chain('mainnet');
      await mainnet.mineEachTransaction(false);
      await outlastClaim(phone, () => mainnet.front.asked('eth_getTransactionReceipt').length);
      return phone;
    },
    async 'and a badge is in the queue'(openWallet, { services: { badges } }) {
      badges.queueTime = Infinity;
      const phone = await openWallet('iphone', { ...notOnCollection, hasClock: true });
      await openLink(phone, badges.claimLink().link);
      await outlastClaim(phone, () => badges.asked('/queue-message/:id').length);
      return phone;
    },
    async 'and a brand has not kept its promise for more than a week'(openWallet, sandbox) {
      const { storage } = await storePendingBag(sandbox, '2020-01-01T00:00:00.000Z');
      return openWallet('iphone', { ...notOnCollection, storage });
    },
    async 'as the badge service has lost its list'(openWallet, { services: { badges } }) {
      const owner = newOwner();
      const tokenId = badges.give(owner.address);
      const phone = await openWallet('iphone', { owner, ...noBackup });
      await badgeListed(phone, tokenId);
      badges.fail('/actions/scan/:address', () => []);
      await phone.page.reload();
      await see(phone, 'You have no badges yet');
      return phone;
    },
  };

  journey.for(Object.keys(roads))('%s', async (road, { openWallet, sandbox }) => {
    const phone = await roads[road]!(openWallet, sandbox);
    keepInICloud(phone);
    await phone.follow('/tab/brand-list');
    await see(phone, 'It seems that you have nothing in your wallet');
    await phone.page.waitForTimeout(1000);
    expect(await phone.page.locator('ion-popover').count()).toBe(0);

    await unlock(phone, '/home-import');
    await tap(phone, 'Start import manually');
    await see(phone, 'Dangerous');
  });
});
