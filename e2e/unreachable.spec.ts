import { gzipSync } from 'node:zlib';
import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { giveWatchWithEvent } from './collection.ts';
import { newOwner } from './device-content.ts';
import { journey, type OpenWallet } from './journey.ts';
import { lookNames, looks, startTransferToAddress, type LookName } from './looks.ts';
import { chooseFromMenu, openOwnBag, openPassport, skipTour, slideToClaim } from './passport.ts';
import { enterPin, keepToasts, loaderGone, openOlderScanner, otherWallet, see, tap } from './wallet.ts';

/** What a phone says of a forgery, or to somebody who can't claim a product. */
const refusals = /Not verified|Not an authentic|cannot be trusted|can't get ownership|not requestable/;
const unchecked = /Could not be checked|Authenticity could not be checked/;

const wordsOn = ({ page }: Phone): Promise<string> => page.locator('app-product-detail').last().innerText();

journey.for(lookNames)(
  'a genuine product is no forgery while it can’t be checked, and is checked again by itself (%s)',
  { timeout: 90_000 },
  async (look, { openWallet, sandbox }) => {
    const { mint } = await sandbox.brand('mainnet');
    const { schemas, indexing } = sandbox.services;
    const outages = [
      { service: schemas, product: await mint(), words: unchecked },
      // By now the phone knows the brand, and the chain's node tells who owns the next product.
      { service: indexing, product: await mint(), words: /Slide to claim the NFT/i },
    ];
    const phone = await openWallet('android', { flips: looks[look].flips, hasClock: true });
    await skipTour(phone);

    for (const { service, product, words } of outages) {
      service.fail('*', 500);
      await phone.follow(`/tab/brand-list/product-detail/mainnet/${product.id}/${product.passphrase}/requestOwnership`);
      await expect.poll(() => wordsOn(phone)).toMatch(words);
      expect(await wordsOn(phone)).not.toMatch(refusals);

      service.heal();
      await expect
        .poll(() => phone.page.clock.fastForward(5000).then(() => wordsOn(phone)))
        .toMatch(/^(?![^]*could not be checked)[^]*Slide to claim the NFT/i);
    }
  },
);

journey.for(lookNames)(
  'a product that was genuine stays so without a network, and gets its pictures back afterwards (%s)',
  async (look, { openWallet, sandbox }) => {
    const links = [{ type: 'fallbackClaim', title: 'Claim it on our website', url: 'https://brand.localhost/claim' }];
    const { phone, bag } = await openOwnBag(openWallet, sandbox, { flips: looks[look].flips ?? [], links });
    await phone.page.route(/\/sandbox\//, (route) => route.abort('internetdisconnected'));
    await phone.follow('/tab/brand-list');
    await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
    await phone.follow(`/tab/brand-list/product-detail/mainnet/${bag.id}`);

    await expect.poll(() => wordsOn(phone), { timeout: 20_000 }).toContain('The ownership could not be checked.');
    const words = await wordsOn(phone);
    expect(words).not.toMatch(refusals);
    expect(words).not.toMatch(unchecked);
    await see(phone, looks[look].mark);

    const picture = (state: string) => phone.page.locator(`lib-picture.${state}`).filter({ visible: true }).first();
    await picture('missing').waitFor();
    await phone.page.unroute(/\/sandbox\//);
    await phone.page.evaluate(() => window.dispatchEvent(new Event('online')));
    await picture('loaded').waitFor();
  },
);

journey(
  'a page that could not be read is read again once the phone is back online',
  async ({ openWallet, sandbox }) => {
    const { indexing, issuer } = sandbox.services;
    const { account, mint } = await sandbox.brand('mainnet');
    const owner = newOwner();
    await mint({ owner: owner.address });
    for (const service of [indexing, issuer]) service.fail('*', 500);
    const phone = await openWallet('iphone', { owner });
    await see(phone, 'could not be loaded');

    indexing.heal();
    await phone.send('App', 'resume');
    await tap(phone, 'Halden & Roe');
    const unread = phone.page.getByText('Details unavailable');
    await unread.waitFor();
    issuer.heal();
    await phone.send('App', 'resume');
    await unread.waitFor({ state: 'detached' });

    indexing.fail('*', 500);
    await phone.follow(`/tab/brand-page/${account.address}`);
    await see(phone, 'This brand could not be loaded');
    indexing.heal();
    await phone.page.evaluate(() => window.dispatchEvent(new Event('online')));
    await see(phone, 'made by hand in a valley workshop');
  },
);

/** A few kilobytes that unpack to 20 MB. */
const bomb = gzipSync(`{"result":[${'0,'.repeat(10_000_000)}0]}`);

journey.for(lookNames)(
  'a certificate whose content would freeze the phone is listed, opened and deleted, and its content is asked for once (%s)',
  async (look, { openWallet, sandbox }) => {
    const { brand, services } = sandbox;
    const owner = newOwner('4711');
    const { id } = await (await brand('mainnet')).mint({ owner: owner.address, published: true });
    const contents = ['update.read', 'certificate.read'];
    for (const name of contents) {
      services.issuer.fail(name, () => new Response(bomb, { headers: { 'content-encoding': 'gzip' } }));
    }
    const { flips = [], listFlips = [], tiles } = looks[look];
    const phone = await openWallet('android', { owner, flips: ['deletePassport', ...flips, ...listFlips] });

    await phone.page.locator(tiles, { hasText: 'Details unavailable' }).click();
    await see(phone, 'You are the owner');
    expect(await wordsOn(phone)).toMatch(unchecked);
    expect(contents.flatMap((name) => services.issuer.asked(name))).toHaveLength(1);

    if (look === 'redesigned') return; // it has no deletion
    await phone.page.locator('app-not-exist-toast').click();
    await chooseFromMenu(phone, 'Delete');
    await tap(phone, 'Delete');
    await see(phone, 'It seems that you have nothing in your wallet');
    const chain = await sandbox.chain('mainnet');
    expect(await chain.read('smartAsset', 'ownerOf', [id])).toMatch(/^0x0+dEaD$/);
  },
);

journey('markup that would become a million elements does not freeze its passport', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const { mint, products } = await sandbox.brand('mainnet', 'unapproved');
  const neverClosed = Array.from({ length: 300 }, (_, index) => `<b a${index}>`).join('');
  const description = `<p>${neverClosed}${'<p>Oak'.repeat(5000)}`;
  const { id } = await mint({ owner: owner.address, content: { ...products.watch, description } });
  const phone = await openWallet('android', { owner, path: `/tab/brand-list/product-detail/mainnet/${id}` });

  await tap(phone, 'See more');
  await see(phone, 'See less');
  expect(await phone.page.locator('lib-description *').count()).toBeLessThan(20_000);
});

journey.for(lookNames)(
  'a passport with 3000 pictures can still be drawn (%s)',
  async (look, { openWallet, sandbox }) => {
    const owner = newOwner();
    const { mint, products } = await sandbox.brand('mainnet');
    const [picture] = products.watch.medias;
    const medias = Array.from({ length: 3000 }, (_, order) => ({ ...picture, order }));
    const { id } = await mint({ owner: owner.address, content: { ...products.watch, medias } });
    const path = `/tab/brand-list/product-detail/mainnet/${id}`;
    const phone = await openWallet('android', { owner, flips: looks[look].flips, path });

    await see(phone, looks[look].mark);
    await phone.page.screenshot(); // each animation frame used to take seconds
  },
);

type Action = (openWallet: OpenWallet, sandbox: Sandbox) => Promise<[phone: Phone, act: () => Promise<unknown>]>;

const claiming =
  (look: LookName): Action =>
  async (openWallet, { brand }) => {
    const phone = await openWallet('android', { flips: looks[look].flips });
    await openPassport(phone, await (await brand('mainnet')).mint());
    return [phone, () => slideToClaim(phone)];
  };

const tapping =
  (link: string): Action =>
  async (openWallet, sandbox) => {
    const { products } = await sandbox.brand('mainnet');
    const { phone } = await openOwnBag(openWallet, sandbox, { links: products.clubBag.externalContents });
    return [phone, () => tap(phone, link).then(() => enterPin(phone))];
  };

const answeringEvent =
  (look: LookName): Action =>
  async (openWallet, sandbox) => {
    const owner = newOwner();
    const watch = await giveWatchWithEvent(owner.address, sandbox);
    const path = `/tab/brand-list/product-detail/mainnet/${watch.id}`;
    const phone = await openWallet('android', { owner, flips: looks[look].flips, path });
    await tap(phone, /^History/);
    if (look === 'redesigned') await phone.page.locator('app-history-modal app-list-item .icon-notif').click();
    const accept = phone.page.getByRole('button', { name: 'Accept', exact: true });
    await accept.waitFor();
    return [phone, () => accept.click()];
  };

const actions: [string, Action][] = [
  ['the login to a brand’s website', tapping('Log in to the club')],
  ['the return of a product', tapping('Give it back')],
  ['a page that gets a proof', tapping('Register for a repair')],
  ['the answer to an event', answeringEvent('legacy')],
  ['the answer to an event in the redesigned look', answeringEvent('redesigned')],
  ['a claim', claiming('legacy')],
  ['a claim in the redesigned look', claiming('redesigned')],
  [
    'the claim of a badge',
    async (openWallet, { services }) => {
      const phone = await openWallet('android');
      await phone.follow(`/tab/brand-list/poap-detail/qr-hash/${services.badges.claimLink().hash}`);
      await see(phone, 'Slide to claim the NFT');
      return [phone, () => slideToClaim(phone)];
    },
  ],
  [
    'a claim from the brand’s own server',
    async (openWallet, { services }) => {
      const phone = await openWallet('android');
      await openPassport(phone, { link: services.oneToMany.link('mainnet') });
      return [phone, () => slideToClaim(phone)];
    },
  ],
  [
    'a transfer to an address',
    async (openWallet, sandbox) => {
      const { phone } = await openOwnBag(openWallet, sandbox, { flips: looks.redesigned.flips });
      await startTransferToAddress(phone, otherWallet);
      await tap(phone, 'Next');
      return [phone, () => tap(phone, 'Confirm transfer')];
    },
  ],
  [
    'a claim on the web page',
    async (openWallet, { brand }) => {
      const { id, passphrase } = await (await brand('polygon')).mint();
      const phone = await openWallet('desktop', {
        host: 'polygon.localhost',
        path: `/${id},${passphrase}`,
        flips: ['landingClaimWithAddress'],
      });
      const field = phone.page.getByRole('textbox', { name: 'enter your public key' });
      await field.fill(otherWallet);
      return [phone, () => field.press('Enter')];
    },
  ],
  [
    'the recognition of a photo',
    async (openWallet) => {
      const phone = await openWallet('android', { flips: ['zozid'] });
      await openOlderScanner(phone);
      return [phone, () => tap(phone, 'Take the photo')];
    },
  ],
  [
    'the search for a watch’s serial number',
    async (openWallet) => {
      const phone = await openWallet('android', { flips: ['OCR'] });
      await openOlderScanner(phone);
      return [phone, () => tap(phone, 'Watch')];
    },
  ],
];

journey.for(actions)(
  'without a network, %s asks to check the connection',
  async ([, start], { openWallet, sandbox }) => {
    const [phone, act] = await start(openWallet, sandbox);
    await keepToasts(phone);
    await phone.page.route('**/*', (route) =>
      /fetch|xhr/.test(route.request().resourceType()) ? route.abort('internetdisconnected') : route.fallback(),
    );

    await act();

    await see(phone, 'Please check your connection and try again.');
    await loaderGone(phone);
  },
);
