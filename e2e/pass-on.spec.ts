import type { Certificate } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { journey } from './journey.ts';
import { skipTour, slideToClaim } from './passport.ts';
import { enterPin, openScanner, seasonedOwner, see, tap, walletOn } from './wallet.ts';

/** Follows a link that asks for a proof of ownership. */
function askForProof(owner: Phone, { id }: Certificate): Promise<void> {
  owner.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');
  return owner.follow(`/tab/brand-list/product-detail/mainnet/${id}?showProof=true`);
}

/** What the other phone's camera sees of the code on this one. */
async function pictureOfCode({ page }: Phone): Promise<Buffer> {
  const code = page.locator('lib-link-code .ready');
  await code.evaluate((it) => Promise.all(it.getAnimations().map(({ finished }) => finished)));
  return code.screenshot();
}

async function scan(phone: Phone, picture: Buffer): Promise<void> {
  await skipTour(phone);
  await phone.camera.holdPicture(picture);
  await openScanner(phone);
}

/** Opens the passport of the owner's only certificate, and one of the actions in its menu. */
async function choose(owner: Phone, action: string): Promise<void> {
  owner.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');
  await owner.page.reload();
  await tap(owner, 'Meridian 36');
  await tap(owner, 'More actions');
  await tap(owner, action);
  await enterPin(owner);
}

journey(
  'A certificate passes to whoever scans its code, and leaves the first wallet',
  async ({ openWallet, sandbox }) => {
    const [owner, friend] = await Promise.all([openWallet('android'), openWallet('iphone')]);
    const watch = await (await sandbox.brand('mainnet')).mint({ owner: await seasonedOwner(owner) });
    await choose(owner, 'Transfer');

    await scan(friend, await pictureOfCode(owner));
    await slideToClaim(friend);
    await see(friend, 'Congratulations!');
    expect(await (await sandbox.chain('mainnet')).read('smartAsset', 'ownerOf', [watch.id])).toBe(
      await walletOn(friend),
    );

    await see(owner, 'You have transferred a NFT');
    await see(owner, 'It seems that you have nothing in your wallet');
    await owner.page.locator('app-product-detail, ion-modal').waitFor({ state: 'detached' });
  },
);

journey('The card proves ownership too, and a failed proof can be tried again', async ({ openWallet, sandbox }) => {
  const chain = await sandbox.chain('mainnet');
  const owner = await openWallet('iphone');
  await (await sandbox.brand('mainnet')).mint({ owner: await seasonedOwner(owner) });
  await choose(owner, 'Show');
  await see(owner, 'My ownership');
  await owner.page.screenshot({ path: '/tmp/zw/owner/c1.png' });
  await tap(owner, 'Turn the card over');
  await owner.page.waitForTimeout(1000);
  await owner.page.screenshot({ path: '/tmp/zw/owner/c2.png' });

  chain.front.fail('eth_sendRawTransaction', new Error('refused'), 1);
  await tap(owner, 'Generate proof of ownership');
  await see(owner, 'The code could not be created.');
  await owner.page.screenshot({ path: '/tmp/zw/owner/c3.png' });
  await tap(owner, 'Try again');
  await pictureOfCode(owner);

  await tap(owner, 'Prove');
  await expect.poll(() => owner.calls.filter(({ method }) => method === 'share')).toHaveLength(1);
  await tap(owner, 'Close');
  await tap(owner, 'Back');
  await see(owner, 'You are the owner');
});

describe('A proof of ownership', () => {
  journey('is valid for whoever scans it, until a newer one replaces it', async ({ openWallet, sandbox }) => {
    const [owner, friend] = await Promise.all([openWallet('android'), openWallet('iphone')]);
    const watch = await (await sandbox.brand('mainnet')).mint({ owner: await seasonedOwner(owner) });
    await askForProof(owner, watch);
    await enterPin(owner);
    const first = await pictureOfCode(owner);

    await scan(friend, first);
    await see(friend, 'The proof is valid');

    await tap(owner, 'Close');
    await askForProof(owner, watch); // the wallet is still unlocked
    const second = await pictureOfCode(owner);
    expect(second.equals(first)).toBe(false);
    await openScanner(friend);
    await tap(friend, 'Scan this code again');
    await see(friend, 'This proof is not valid');
  });

  journey('that a link asks for costs one transaction, and the PIN', async ({ openWallet, sandbox }) => {
    const chain = await sandbox.chain('mainnet');
    const owner = await openWallet('android');
    const watch = await (await sandbox.brand('mainnet')).mint({ owner: await seasonedOwner(owner) });
    const sent = () => chain.front.asked('eth_sendRawTransaction').length;
    await askForProof(owner, watch);
    await owner.page.locator('app-auth').waitFor();
    expect(sent()).toBe(0);

    await enterPin(owner);
    await pictureOfCode(owner);
    expect(new URL(owner.page.url()).search).not.toContain('showProof');
    await owner.page.reload();
    await see(owner, 'You are the owner');
    await owner.page.getByRole('tab', { name: 'Settings' }).click();
    await owner.page.getByRole('tab', { name: 'NFT' }).click();
    await see(owner, 'You are the owner');
    expect(await owner.page.locator('ion-modal').count()).toBe(0);
    expect(sent()).toBe(1);
  });
});
