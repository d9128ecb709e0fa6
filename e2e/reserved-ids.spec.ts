import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { toHex } from 'viem';
import { privateKeyToAddress } from 'viem/accounts';
import { describe, expect } from 'vitest';
import { reserve } from './collection.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { fallBehind } from './nodes.ts';
import { openPassport, slideToClaim } from './passport.ts';
import { keepToasts, lookForNews, pathOf, see, tap } from './wallet.ts';

/** From now on the shared link promises the watch with this id, which the wallet will get soon. */
async function promise(id: number, { brand, services: { oneToMany } }: Sandbox): Promise<string> {
  const { account, identity, products } = await brand('mainnet');
  const record = {
    certificateId: id,
    network: 'mainnet',
    content: { data: products.watch },
    issuer: { identity: { address: account.address, data: identity } },
  };
  oneToMany.fail('/read', () => record);
  oneToMany.fail('/transfer', () => record);
  return oneToMany.link('mainnet');
}

const vibrations = ({ calls }: Phone): number => calls.filter(({ method }) => method === 'vibrate').length;

describe.for(lookNames)('Under a shared link’s promise (%s)', (look) => {
  const { flips = [], listFlips = [], mark, tiles } = looks[look];
  const start = { flips: look === 'redesigned' ? [...flips, ...listFlips] : undefined, hasClock: true };

  journey('an id reserved for the wallet is neither received nor owned', async ({ openWallet, sandbox }) => {
    const owner = newOwner('4711');
    const id = look === 'legacy' ? 7101 : 7102;
    const phone = await openWallet('android', { ...start, owner });
    const { page } = phone;
    await openPassport(phone, { link: await promise(id, sandbox) });
    await see(phone, /could not be checked/i);
    await slideToClaim(phone);
    await tap(phone, 'Continue');
    await see(phone, 'You claimed this NFT');
    await keepToasts(phone);

    await reserve(id, owner.address, sandbox);
    await lookForNews(phone);
    await see(phone, 'Not verified');
    await page.clock.fastForward(5000);
    expect(pathOf(phone)).toContain('/pending/');
    expect(
      await page
        .getByText(/could not be checked|You are the owner/i)
        .filter({ visible: true })
        .count(),
    ).toBe(0);

    await page.goto(new URL('/', page.url()).href);
    const tile = page.locator(tiles).filter({ visible: true, hasText: /Halden & Roe|Meridian/ });
    await tile.getByText('Not verified').waitFor();
    await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}`);
    await see(phone, 'This NFT does not exist');
    expect(await page.locator('ion-toast').count()).toBe(0);
    expect(vibrations(phone)).toBe(0);
  });

  journey('what a brand has reserved arrives once the brand has issued it', async ({ openWallet, sandbox }) => {
    const owner = newOwner('4711');
    const brand = await sandbox.brand('mainnet');
    const id = look === 'legacy' ? 7103 : 7104;
    await reserve(id, brand.account.address, sandbox);
    const phone = await openWallet('android', { ...start, owner });
    await openPassport(phone, { link: await promise(id, sandbox) });
    await slideToClaim(phone);
    await tap(phone, 'Continue');
    await see(phone, 'You claimed this NFT');
    await see(phone, /could not be checked/i);
    await keepToasts(phone);

    const catchUp = await fallBehind(sandbox);
    await brand.mint({ id, owner: owner.address });
    await lookForNews(phone);
    await see(phone, 'You have received a new NFT');
    catchUp();
    await phone.page.clock.fastForward(2000);
    await see(phone, 'You are the owner');
    await see(phone, mark);
  });
});

journey.for(lookNames)(
  'A new product is announced before the node knows it, and turns authentic by itself (%s)',
  async (look, { openWallet, sandbox }) => {
    const { flips = [], listFlips = [], mark } = looks[look];
    const owner = newOwner('4711');
    const brand = await sandbox.brand('mainnet');
    const isRedesigned = look === 'redesigned';
    const phone = await openWallet('android', {
      owner,
      flips: isRedesigned ? [...flips, ...listFlips] : undefined,
      hasClock: true,
    });
    await see(phone, 'nothing in your wallet');
    await keepToasts(phone);

    const catchUp = await fallBehind(sandbox);
    const { id } = await brand.mint({ owner: owner.address });
    await lookForNews(phone);
    await see(phone, 'You have received a new NFT');
    await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}`);
    await see(phone, /could not be checked/i);

    catchUp();
    await expect.poll(() => phone.page.clock.fastForward(2000).then(() => phone.page.getByText(mark).count())).toBe(1);
    await see(phone, 'You are the owner');
  },
);

journey('Nobody can prove to own what was only reserved', async ({ openWallet, sandbox }) => {
  const chain = await sandbox.chain('mainnet');
  const { account } = await sandbox.brand('mainnet', 'unapproved');
  await reserve(7105, account.address, sandbox);
  const passphrase = 4711;
  const key = privateKeyToAddress(toHex(passphrase, { size: 32 }));
  await chain.send(account.privateKey, 'smartAsset', 'addTokenAccess', [7105, key, true, 2]);

  const visitor = await openWallet('browser', { host: 'mainnet.localhost', path: `/proof/7105,${passphrase}` });
  await see(visitor, 'This NFT does not exist');
  const phone = await openWallet('android', { owner: newOwner('4711') });
  await phone.follow(`/tab/brand-list/product-detail/mainnet/7105/${passphrase}/proof`);
  await see(phone, 'This NFT does not exist');
});
