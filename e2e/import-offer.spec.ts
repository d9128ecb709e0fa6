import { deployment } from '@zerlin/deployment';
import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { encryptWithPassphrase } from '../apps/wallet/src/app/core/helpers/passphrase-cipher.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openPassport, slideToClaim } from './passport.ts';
import { enterPin, openLink, otherPhrase, otherWallet, see, tap, walletOn } from './wallet.ts';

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
