import type { Brand, Certificate } from '@zerlin/sandbox';
import type { Route } from 'playwright-core';
import { describe, expect } from 'vitest';
import { giveWatch, storePendingBag } from './collection.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openOwnBag, openPassport, skipTour, slideToClaim } from './passport.ts';
import {
  enterPin,
  keepToasts,
  lookForNews,
  openLink,
  openedAddresses,
  openSettings,
  otherWallet,
  pathOf,
  pressBackKey,
  see,
  tap,
} from './wallet.ts';

const notChecked = 'This code could not be checked. Please check your connection and try again.';

/** What only a certificate that the wallet has checked, or owns, may offer. */
const privileges = /Authentic|Not verified|History|More actions|Swiss made|Made in Geneva|Protocol certification/;

/** For whoever can't claim the product in the wallet. */
const claimElsewhere = {
  type: 'fallbackClaim',
  title: 'Claim it on our website',
  url: 'https://brand.localhost/claim',
};

describe('A certificate that its brand transfers by itself', () => {
  const claims: [string, string, (brand: Brand) => object][] = [
    [
      'deferred',
      'Corso',
      ({ deferredClaim }) => ({ customAttributes: [deferredClaim], externalContents: [claimElsewhere] }),
    ],
    ['shared', 'Alba High', ({ sharedClaim }) => ({ externalContents: [sharedClaim] })],
  ];
  const roads = lookNames.flatMap((look) => claims.map(([kind, ...claim]) => [kind, look, ...claim] as const));

  journey.for(roads)('leads from a %s claim to the real certificate (%s)', async (road, { openWallet, sandbox }) => {
    const [kind, look, product, claim] = road;
    const brand = await sandbox.brand('mainnet');
    const { link } = await brand.mint({ content: { ...brand.products.bag, ...claim(brand) } });
    const phone = await openWallet('iphone', { flips: looks[look].flips, hasClock: true });
    await skipTour(phone);
    sandbox.transfers.hold();
    await openLink(phone, link);
    await see(phone, product);

    const loseReply = (route: Route) => route.fetch().then(() => route.abort());
    await phone.page.route(/\/transfer\b/, loseReply, { times: 1 });
    await slideToClaim(phone);
    await see(phone, 'It will appear soon in your wallet');
    await tap(phone, 'Continue');
    await enterPin(phone, '47114711');
    await tap(phone, 'Backup later');
    await see(phone, 'You claimed this NFT and will receive it soon');

    await tap(phone, 'Back');
    await see(phone, 'Claim in progress');
    await tap(phone, product);
    await see(phone, 'You claimed this NFT and will receive it soon');
    expect(pathOf(phone)).toContain('/tab/brand-list/pending/mainnet/');
    const wasChecked = kind === 'deferred'; // on the page where it was claimed
    await see(phone, wasChecked ? looks[look].mark : /could not be checked/i);
    expect(await phone.page.getByRole('button', { name: privileges }).count()).toBe(wasChecked ? 1 : 0);

    await sandbox.transfers.release();
    await lookForNews(phone);
    await phone.page.waitForURL('**/tab/brand-list/product-detail/mainnet/*');
    await see(phone, 'You are the owner');
    await see(phone, looks[look].mark);

    const events = sandbox.services.analytics.events.map(({ event_type }) => event_type);
    expect(new Set(events.filter((name) => name.startsWith('onSwipe')))).toEqual(new Set([looks[look].pendingSlide]));
  });
});

describe('While nobody can check what a certificate says of its claim', () => {
  journey.for(lookNames)(
    'its link does not open, and its slide sends nothing (%s)',
    async (look, { openWallet, sandbox }) => {
      const { chain, services } = sandbox;
      const brand = await sandbox.brand('mainnet');
      const mint = (claim: object) => brand.mint({ content: { ...brand.products.bag, ...claim } });
      const shared = await mint({ externalContents: [brand.sharedClaim] });
      const deferred = await mint({ customAttributes: [brand.deferredClaim] });
      const { front } = await chain('mainnet');
      const phone = await openWallet('android', { flips: looks[look].flips });
      await skipTour(phone);
      await keepToasts(phone);
      services.schemas.fail('*', 500);
      front.forget();

      await openLink(phone, shared.link);
      await see(phone, notChecked);
      expect(pathOf(phone)).toBe('/tab/brand-list');

      const openPage = ({ id, passphrase }: Certificate) =>
        phone.follow(`/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/requestOwnership`);
      for (const certificate of [deferred, shared]) {
        await openPage(certificate);
        await slideToClaim(phone);
        await phone.page.locator('ion-alert').getByText(notChecked).waitFor();
        await tap(phone, 'OK');
        await phone.page.locator('ion-alert').waitFor({ state: 'detached' });
      }

      services.schemas.heal();
      await slideToClaim(phone);
      await see(phone, 'Alba High');
      await openPage(deferred);
      await slideToClaim(phone);
      await see(phone, 'It will appear soon in your wallet');
      expect(front.asked('eth_sendRawTransaction')).toEqual([]);
    },
  );
});

journey('A certificate is not claimed by what it said when it was last opened', async ({ openWallet, sandbox }) => {
  const { mint, products, sharedClaim, update } = await sandbox.brand('mainnet');
  const certificate = await mint({ content: products.bag });
  const { front } = await sandbox.chain('mainnet');
  const phone = await openWallet('android');
  await openPassport(phone, certificate);
  await pressBackKey(phone);
  await update(certificate, { ...products.bag, externalContents: [sharedClaim] });
  front.forget();

  await openLink(phone, certificate.link);
  await see(phone, 'Alba High');
  expect(front.asked('eth_sendRawTransaction')).toEqual([]);
});

journey('A promised certificate that goes to somebody else is no longer awaited', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  await giveWatch(owner.address, sandbox);
  const { id, storage } = await storePendingBag(sandbox);
  const phone = await openWallet('android', { owner, storage });
  await see(phone, 'Claim in progress');
  await tap(phone, 'Corso');
  await see(phone, 'You claimed this NFT and will receive it soon');
  await expect.poll(() => phone.page.evaluate(() => localStorage.getItem('pendingNfts'))).toContain('formerOwner');

  await sandbox.transfers.send(await sandbox.chain('mainnet'), id, otherWallet);
  await tap(phone, 'Back');
  await see(phone, 'Meridian 36');
  await phone.page.getByText('Claim in progress').filter({ visible: true }).waitFor({ state: 'hidden' });
});

const clearedStorage = 'A promised certificate is still awaited once an iPhone has cleared its web storage';
journey(clearedStorage, async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const { storage } = await storePendingBag(sandbox);
  const phone = await openWallet('iphone', { owner, storage });
  await see(phone, 'Claim in progress');
  await expect.poll(() => phone.memory.preferences.get('pendingNftsCopy')).toContain(owner.address);

  await phone.page.evaluate(() => localStorage.clear());
  await phone.page.reload();
  await see(phone, 'Claim in progress');
});

journey('The page of a shared link gives way to the real certificate, also later', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android', { owner: newOwner('4711'), hasClock: true });
  const { oneToMany } = sandbox.services;
  await openPassport(phone, { link: oneToMany.link('mainnet') });
  await slideToClaim(phone);
  await tap(phone, 'Continue');
  const lookAtSettings = async (): Promise<void> => {
    await openSettings(phone);
    await see(phone, 'Security');
    await phone.page.getByRole('tab', { name: 'NFT' }).click();
  };
  await see(phone, 'You claimed this NFT');
  await lookAtSettings();
  await see(phone, 'You claimed this NFT');
  await lookForNews(phone);
  await phone.page.waitForURL('**/tab/brand-list/product-detail/mainnet/*');
  await see(phone, 'You are the owner');
  const certificateId = pathOf(phone).split('/').at(-1);
  await lookAtSettings();
  await see(phone, 'You are the owner');
  await pressBackKey(phone);
  await phone.page.waitForURL('**/tab/brand-list/brand-product-list/*');

  oneToMany.fail('/read', () => ({ certificateId, network: 'mainnet', inQueueForTransfer: true }));
  await openLink(phone, oneToMany.link('mainnet'));
  await phone.page.waitForURL('**/tab/brand-list/product-detail/mainnet/*');
  await see(phone, 'You are the owner');
  await pressBackKey(phone);
  await phone.page.waitForURL('**/tab/brand-list/brand-product-list/*');
});

const forgersLink = 'A shared link of a forger passes for nothing that it names (%s)';
journey.for(lookNames)(forgersLink, async (look, { openWallet, sandbox }) => {
  // The news of the real bag would lead on to it from the page of the forged one.
  sandbox.services.indexing.fail('/multichain/:chainType/contract/:contract/:event', 500);
  const { phone, bag } = await openOwnBag(openWallet, sandbox, { flips: looks[look].flips });
  const { account, identity, products } = await sandbox.brand('mainnet');
  const data = {
    ...products.photographedWatch,
    name: 'Forged watch',
    description: 'A <b>real</b> one <img src=x onerror="document.title=\'forged\'">',
    medias: 'none',
    externalContents: products.clubBag.externalContents,
  };
  const forgery = {
    certificateId: bag.id,
    network: 'mainnet',
    content: { data, isAuthentic: true, isRawAuthentic: true },
    issuer: {
      identity: { address: account.address, data: identity, isAuthentic: true, isApproved: true },
      isIdentityAuthentic: true,
      isIdentityVerified: true,
    },
    owner: { address: account.address, isOwner: true },
  };
  const { oneToMany } = sandbox.services;
  oneToMany.fail('/read', () => ({ ...forgery, network: 'testnet' }));
  oneToMany.fail('/transfer', () => forgery);
  const chain = await sandbox.chain('mainnet');
  chain.front.forget();
  const expectNoPrivilege = async () => {
    const offered = phone.page.getByRole('button', { name: privileges }).filter({ visible: true });
    await expect.poll(() => offered.count()).toBe(0); // those of the page before stay for a frame
    for (const name of ['Show that it is yours', 'Log in to the club', 'Give it back']) {
      await tap(phone, name);
      await see(phone, 'You need to be the owner');
      await phone.page.locator('ion-toast').evaluateAll((toasts) => toasts.forEach((toast) => toast.remove()));
    }
  };

  await openLink(phone, oneToMany.link('mainnet'));
  await see(phone, 'Forged watch');
  await expectNoPrivilege();
  await slideToClaim(phone);
  await tap(phone, 'Continue');
  await see(phone, 'You claimed this NFT');
  await expectNoPrivilege();
  expect(openedAddresses(phone, { inApp: true })).toEqual([]);
  expect(chain.front.asked('eth_sendRawTransaction')).toEqual([]);
  expect(await phone.page.title()).not.toBe('forged');

  await tap(phone, /^Back$/); // not "Give it back"
  await see(phone, 'Corso');
  const traces = phone.page.getByText(/Claim in progress|Forged watch/).filter({ visible: true });
  await expect.poll(() => traces.count()).toBe(0);
});

const promisedUnderGenuineName =
  'A shared link’s promise is called unchecked, and lends and gets no picture once it is claimed (%s)';
journey.for(lookNames)(promisedUnderGenuineName, async (look, { openWallet, sandbox }) => {
  const owner = newOwner('4711');
  const [brand, stranger] = [await sandbox.brand('mainnet'), await sandbox.brand('mainnet', 'unapproved')];
  await stranger.mint({ owner: owner.address, content: stranger.products.bag });
  const { flips = [], listFlips = [], tiles } = looks[look];
  const phone = await openWallet('android', {
    owner,
    flips: look === 'redesigned' ? [...flips, ...listFlips] : undefined,
  });
  const { page } = phone;
  const withForgersPictures = (document: object) =>
    JSON.parse(JSON.stringify(document).replaceAll(/(\/media\/[^"?]+)\??/g, '$1?forger&')) as object;
  const picture = `<img src="${page.url()}forger.png">`;
  const record = {
    certificateId: 4711,
    network: 'mainnet',
    content: { data: { ...withForgersPictures(brand.products.watch), name: 'No such watch', description: picture } },
    issuer: { identity: { address: brand.account.address, data: withForgersPictures(brand.identity) } },
  };
  const { oneToMany } = sandbox.services;
  oneToMany.fail('/read', () => record);
  oneToMany.fail('/transfer', () => record);
  const loaded: string[] = [];
  page.on('request', (request) => request.url().includes('forger') && loaded.push(request.url()));
  const tile = (name: string) => page.locator(tiles).filter({ visible: true, hasText: name });

  await openPassport(phone, { link: oneToMany.link('mainnet') });
  await see(phone, /could not be checked/i);
  expect(await page.getByRole('button', { name: privileges }).count()).toBe(0);
  await expect.poll(() => loaded).not.toEqual([]);
  await slideToClaim(phone);
  await page.getByText('It will appear soon in your wallet.', { exact: true }).waitFor();
  loaded.length = 0;
  await tap(phone, 'Continue');

  await page.goto(new URL('/', page.url()).href);
  await tile('Halden & Roe').getByText('Could not be checked').waitFor();
  await tap(phone, 'Halden & Roe');
  await tile('No such watch').getByText('Could not be checked').waitFor();
  await page.locator('app-product-brand').getByRole('heading', { name: 'Your collection' }).waitFor();
  await tap(phone, 'No such watch');
  await see(phone, 'You claimed this NFT');
  await see(phone, /could not be checked/i);
  await page.waitForTimeout(500);

  // The tile of a brand goes by what the wallet owns of it.
  await brand.mint({ owner: owner.address });
  await page.goto(new URL('/', page.url()).href);
  await tile('Halden & Roe').locator('img[src*="Halden"]').first().waitFor();
  expect(await tile('Halden & Roe').getByText('Could not be checked').count()).toBe(0);
  expect(loaded).toEqual([]);
});
