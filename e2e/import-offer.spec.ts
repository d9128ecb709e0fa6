import { deployment } from '@zerlin/deployment';
import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { parseEther, toHex, type Address } from 'viem';
import { describe, expect } from 'vitest';
import { encryptWithPassphrase } from '../apps/wallet/src/app/core/helpers/passphrase-cipher.ts';
import { giveWatch, ownedList } from './collection.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openPassport, slideToClaim } from './passport.ts';
import { enterPin, openLink, otherPhrase, otherWallet, see, tap, unlock, walletOn } from './wallet.ts';

const notOnCollection = { path: '/faq' }; // an empty collection makes the offer itself

const keepOldWallet = ({ memory }: Phone): void => {
  const mnemonic = encryptWithPassphrase(otherPhrase, deployment.backupSecret);
  memory.iCloud.set('backups', { [`backup-${otherWallet}-1700000000000`]: { mnemonic } });
};

describe('A new iPhone whose owner has a backup in iCloud', () => {
  journey.for(lookNames)(
    'claims the watch of a link into the old wallet, though the keystore refuses it at first (%s)',
    async (look, { openWallet, sandbox }) => {
      const watch = await (await sandbox.brand('mainnet')).mint();
      const phone = await openWallet('iphone', { ...notOnCollection, flips: looks[look].flips });
      keepOldWallet(phone);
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
    keepOldWallet(phone);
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
    keepOldWallet(phone);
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
    keepOldWallet(phone);
    await unlock(phone, '/home-import');
    await tap(phone, 'Start import manually');
    await see(phone, 'Dangerous');
    await see(phone, warning);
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
  [
    'although a stranger has reserved ids in its name',
    async (wallet, { brand, chain }) => {
      const { account } = await brand('mainnet', 'unapproved');
      const ids = [7111, 7112];
      await (
        await chain('mainnet')
      ).sendAll(
        account.privateKey,
        ids.map((id) => ['store', 'reserveToken', id, wallet]),
      );
    },
  ],
])('A newcomer gets the old wallet back without a warning %s', async ([, prepare], { openWallet, sandbox }) => {
  const phone = await openWallet('iphone', notOnCollection);
  keepOldWallet(phone);
  await prepare(await walletOn(phone), sandbox);
  await phone.follow('/tab/brand-list');
  await tap(phone, 'Yes, import my backed up wallet');
  await enterPin(phone, '47114711');
  await expect.poll(() => walletOn(phone)).toBe(otherWallet);
});
