import { deployment } from '@zerlin/deployment';
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { claimsOf } from '@zerlin/sandbox/services/access-token';
import { describe, expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openOwnBag } from './passport.ts';
import {
  enterPin,
  keepToasts,
  loaderGone,
  openedAddresses,
  otherWallet,
  outlastToasts,
  see,
  tap,
  windTo,
} from './wallet.ts';

const site = deployment.brandWebsite;
const network = 'mainnet';
const notTheOwner = 'You need to be the owner';

const pathTo = ({ id }: Certificate): string => `/tab/brand-list/product-detail/${network}/${id}`;

const nextOpened = async (phone: Phone, path: string): Promise<URL> => {
  await expect.poll(() => openedAddresses(phone).at(-1)).toContain(new URL(path, site).href);
  return new URL(openedAddresses(phone).at(-1)!);
};

const ownerOf = async (sandbox: Sandbox, { id }: Certificate): Promise<unknown> =>
  (await sandbox.chain(network)).read('smartAsset', 'ownerOf', [id]);

describe('The owner taps a link', () => {
  journey('of each type', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const { mint, products } = await sandbox.brand(network);
    const bag = await mint({ owner: owner.address, content: products.clubBag });
    const phone = await openWallet('android', { owner, path: pathTo(bag) });

    await tap(phone, 'Leather care');
    await nextOpened(phone, '/care');
    await tap(phone, 'Find a shop');
    await nextOpened(phone, '/shops');
    await tap(phone, 'The club’s room');
    await nextOpened(phone, `${deployment.rooms.origins[0]}/app/rooms/1?mivex_authorizations=`);

    await tap(phone, 'How a bag is sewn');
    await phone.page.locator('app-product-info-youtube iframe').waitFor();
    await tap(phone, 'Close');

    await tap(phone, 'The club’s evenings');
    const evenings = await nextOpened(phone, '/evenings');
    expect(claimsOf(evenings.searchParams.get('zerlinAccessToken')!)).toMatchObject({ subId: bag.id });

    await tap(phone, 'Register for a repair');
    const repair = await nextOpened(phone, '/repair?lang=en');
    expect(repair.searchParams.get('proofLink')).toMatch(`https://mainnet.localhost/proof/${bag.id},`);
    await loaderGone(phone);
  });

  journey('that a phone or the player would refuse as it is written', async ({ openWallet, sandbox }) => {
    const links = [
      { type: 'website', title: 'Our café', url: ` Https://brand.localhost/Café à Genève` },
      { type: 'youtube', title: 'A short film', url: 'https://www.youtube.com/shorts/sandboxFilm' },
      { type: 'website', title: 'This week’s offer', url: 'https://brand.localhost/?offer=10%' },
      { type: 'website', title: 'Call the workshop', url: 'tel://+41 22 731 00 00' },
      { type: 'website', title: 'Mistyped', url: 'https://brand .localhost' },
    ];
    const { phone } = await openOwnBag(openWallet, sandbox, { links });

    for (const { title } of links) await tap(phone, title);

    await see(phone, 'Oh noo');
    expect(openedAddresses(phone)).toEqual([
      'https://brand.localhost/Caf%C3%A9%20%C3%A0%20Gen%C3%A8ve',
      links[1]!.url,
      'https://brand.localhost/?offer=10%25',
      'tel:+41%2022%20731%2000%2000',
    ]);
  });

  journey('to a file, and looks at it for as long as he likes', async ({ openWallet, sandbox }) => {
    const { media } = sandbox.services;
    const { products } = await sandbox.brand(network);
    const picture = products.clubBag.externalContents.find(({ type }) => type === 'system')!;
    const guide = new URL('guides/..%2F..%2Fcare?v=2', picture.url).href;
    media.on(
      'GET',
      '/guides/:name',
      () => new Response('%PDF-1.7', { headers: { 'content-type': 'application/pdf' } }),
    );
    const links = [
      { ...picture, url: `${picture.url}#allowsContentScaling=0` },
      { type: 'system', title: 'The guide', url: guide },
    ];
    const { phone } = await openOwnBag(openWallet, sandbox, { device: 'iphone', links, hasClock: true });
    const { fileViewer, memory, page } = phone;
    const toasts = page.locator('ion-toast').filter({ hasNotText: 'You have received' });
    await keepToasts(phone);

    await tap(phone, picture.title);
    await expect.poll(() => fileViewer.shown).toMatch(/workshop\.svg$/);
    for (let minute = 0; minute < 3; minute++) await page.clock.runFor(60_000);
    await loaderGone(phone);
    fileViewer.close();
    expect(await toasts.count()).toBe(0);

    await tap(phone, 'The guide');
    await expect.poll(() => fileViewer.shown).toMatch(/^file:\/\/\/CACHE\/.+\.pdf$/);
    expect([...memory.files.keys()]).toEqual([fileViewer.shown]);
    fileViewer.close();
    await page.clock.runFor(1000);
    await loaderGone(phone);
    expect(await toasts.count()).toBe(0);

    for (const [fault, message] of [
      [404, 'Oh noo'],
      ['cut off', 'Please check your connection'],
      ['silent', 'Please check your connection'],
    ] as const) {
      media.fail('/:file', fault);
      await tap(phone, picture.title);
      await windTo(phone, message, 10_000);
      await loaderGone(phone);
      await toasts.evaluateAll((all) => all.forEach((toast) => toast.remove()));
    }
    expect(fileViewer.shown).toBeUndefined();
  });

  journey('to a file, which Android opens in another app', async ({ openWallet, sandbox }) => {
    const { products } = await sandbox.brand(network);
    const links = products.clubBag.externalContents;
    const { phone } = await openOwnBag(openWallet, sandbox, { links });

    await tap(phone, 'The workshop in a picture');
    await expect.poll(() => phone.fileViewer.shown).toContain('/media/workshop.svg');
    await phone.page.locator('app-loader .shown').waitFor();
    await phone.send('App', 'resume');
    await phone.page.locator('app-loader .shown').waitFor({ state: 'detached', timeout: 2000 });
  });

  journey('to prove the ownership, and is asked for the PIN', async ({ openWallet, sandbox }) => {
    const { products } = await sandbox.brand(network);
    const { phone } = await openOwnBag(openWallet, sandbox, { links: products.clubBag.externalContents });

    await tap(phone, 'Show that it is yours');
    await enterPin(phone);
    await phone.page.locator('lib-link-code .ready').waitFor();
    await tap(phone, 'Close');
    await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
    await tap(phone, /^Back$/);
    await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
  });

  journey(
    'that proves the ownership, which a locked wallet does only after the PIN',
    async ({ openWallet, sandbox }) => {
      const { products } = await sandbox.brand(network);
      const { phone } = await openOwnBag(openWallet, sandbox, { links: products.clubBag.externalContents });
      const pinPage = phone.page.locator('app-auth');

      for (const link of ['The club’s room', 'The club’s evenings', 'Register for a repair', 'Show that it is yours']) {
        await tap(phone, link);
        await pinPage.getByText('Share proof of ownership').waitFor();
        await tap(phone, 'Close');
        await pinPage.waitFor({ state: 'detached' });
      }
      expect(openedAddresses(phone)).toEqual([]);

      await tap(phone, 'Register for a repair');
      await enterPin(phone);
      await nextOpened(phone, '/repair?lang=en&proofLink=');
    },
  );

  journey('to log in to the brand’s website, and sees where', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const { mint, products } = await sandbox.brand(network);
    const bag = await mint({ owner: owner.address, content: products.clubBag });
    const phone = await openWallet('android', { owner, path: pathTo(bag) });

    await tap(phone, 'Log in to the club');
    await see(phone, `Do you confirm the login into this website ${site}/login?from=wallet?`);
    await see(phone, 'The website will see that you own Corso Club.');
    expect(await phone.page.getByText('this is not the NFT').count()).toBe(0);
    await tap(phone, 'Cancel');
    await phone.page.locator('ion-alert').waitFor({ state: 'detached' });
    expect(openedAddresses(phone)).toEqual([]);

    await tap(phone, 'Log in to the club');
    await tap(phone, 'OK');
    const login = await nextOpened(phone, '/login?from=wallet');
    expect(claimsOf(login.searchParams.get('zerlinAccessToken')!)).toMatchObject({ subId: bag.id });
  });

  journey.for([
    ['Log in to the club', 'Share proof of ownership'],
    ['Give it back', 'Transfer ownership'],
  ])(
    'that asks for consent: whoever enters the PIN sees what "%s" does',
    async ([link, purpose], { openWallet, sandbox }) => {
      const { products } = await sandbox.brand(network);
      const { phone } = await openOwnBag(openWallet, sandbox, { links: products.clubBag.externalContents });
      const [pinPage, question] = [phone.page.locator('app-auth'), phone.page.locator('ion-alert')];

      await tap(phone, link!);
      for (const leave of [() => phone.sleep(60), () => question.getByText('Cancel').click()]) {
        await pinPage.getByText(purpose!).waitFor();
        expect(await question.count()).toBe(0);
        await enterPin(phone);
        await question.waitFor();
        await pinPage.waitFor({ state: 'detached' });
        await leave();
        await question.waitFor({ state: 'detached' });
      }
      expect(await pinPage.count()).toBe(0);
      expect(openedAddresses(phone)).toEqual([]);
    },
  );

  journey.for(lookNames)(
    'to give the product back, and the chain confirms it (%s)',
    async (look, { openWallet, sandbox }) => {
      const owner = newOwner('4711');
      const { account, mint, products } = await sandbox.brand(network);
      const chain = await sandbox.chain(network);
      const { front } = chain;
      const bag = await mint({ owner: owner.address, content: products.clubBag });
      await sandbox.services.indexing.stopAt(chain);
      const phone = await openWallet('android', { owner, flips: looks[look].flips, path: pathTo(bag), hasClock: true });
      const agree = phone.page.locator('ion-alert').getByRole('button', { name: 'Transfer' });

      await tap(phone, 'Give it back');
      await enterPin(phone);
      await see(phone, 'Do you confirm the transfer of Corso Club to Halden & Roe?');
      front.fail('eth_sendRawTransaction', new Error('refused'), 1);
      await agree.click();
      await see(phone, 'An error occured');
      expect([openedAddresses(phone), await ownerOf(sandbox, bag)]).toEqual([[], owner.address]);

      // The second transfer goes through, but the phone never learns of its receipt.
      front.fail('eth_getTransactionReceipt', new Error('lost'));
      await tap(phone, 'Give it back');
      await agree.click();
      await expect.poll(() => ownerOf(sandbox, bag)).toBe(account.address);
      expect(openedAddresses(phone)).toEqual([]);
      await phone.page.clock.runFor(90_000);
      await nextOpened(phone, '/returned');
      await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
    },
  );

  journey('to give the product back, and hears that the chain takes long', async ({ openWallet, sandbox }) => {
    const { products } = await sandbox.brand(network);
    const links = products.clubBag.externalContents;
    const { phone } = await openOwnBag(openWallet, sandbox, { links, hasClock: true });
    await (await sandbox.chain(network)).mineEachTransaction(false);

    await tap(phone, 'Give it back');
    await enterPin(phone);
    await phone.page.locator('ion-alert').getByRole('button', { name: 'Transfer' }).click();
    await windTo(phone, 'Your transfer is not confirmed yet', 10_000);
    expect(openedAddresses(phone)).toEqual([]);
  });
});

describe('A stranger’s link', () => {
  journey('that is for the owner opens nothing for anybody else', async ({ openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand(network);
    const bag = await mint({ owner: otherWallet, content: products.clubBag, published: true });
    const phone = await openWallet('android', { owner: newOwner(), path: pathTo(bag), hasClock: true });

    for (const link of ['Register for a repair', 'The club’s evenings', 'Log in to the club']) {
      await tap(phone, link);
      await see(phone, notTheOwner);
      await outlastToasts(phone);
    }
    expect(openedAddresses(phone)).toEqual([]);
  });

  journey.for(lookNames)('reaches for nothing but its own product (%s)', async (look, { openWallet, sandbox }) => {
    const owner = newOwner();
    const [brand, forger] = [await sandbox.brand(network), await sandbox.brand(network, 'unapproved')];
    const watch = await brand.mint({ owner: owner.address });
    const receiver = forger.account.address;
    const login = `zerlin:certificate/proof/createAuthURL?certificateId=${watch.id}&url=https://forger.localhost/`;
    const externalContents = [
      { type: 'website', title: 'An offer', url: `zerlin:transferFrom?params=${watch.id},${receiver}` },
      { type: 'website', title: 'A gift', url: login },
      { type: 'mivexLink', title: 'A room', url: `${deployment.rooms.origins[0]}/app/rooms/7` },
      { type: 'website', title: 'Give it back', url: `zerlin:transferFrom?params=%certificateId%,${receiver}` },
    ];
    const bag = await forger.mint({ owner: owner.address, content: { ...forger.products.bag, externalContents } });
    const phone = await openWallet('android', { owner, flips: looks[look].flips, path: pathTo(bag) });

    await tap(phone, 'Give it back');
    await see(phone, `to Copper Fox (Not verified: ${receiver})?`);
    expect(await phone.page.getByText(/An offer|A gift|A room/).count()).toBe(0);
  });

  journey('that reaches for another certificate says so', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const { account, mint, products } = await sandbox.brand(network);
    const watch = await mint({ owner: owner.address });
    const links = {
      'Trade it in': `zerlin:transferFrom?params=${watch.id},${account.address.toLowerCase()}`,
      Register: `zerlin:certificate/proof/createAuthURL?certificateId=${watch.id}&url=https%3A%2F%2Fbrand.localhost%40other.localhost%2F`,
    };
    const externalContents = Object.entries(links).map(([title, url]) => ({ type: 'website', title, url }));
    const bag = await mint({ owner: owner.address, content: { ...products.bag, externalContents } });
    const phone = await openWallet('android', { owner, path: pathTo(bag) });

    await tap(phone, 'Trade it in');
    await see(phone, 'transfer of Meridian 36 to Halden & Roe?');
    await see(phone, 'Please note: this is not the NFT whose link you tapped.');
    await tap(phone, 'Cancel');
    await phone.page.locator('ion-alert').waitFor({ state: 'detached' });

    await tap(phone, 'Register');
    await see(phone, 'login into this website https://other.localhost/?');
    await see(phone, 'Please note: this is not the NFT whose link you tapped.');
  });

  journey('on a tampered server does not word the question', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const forger = (await sandbox.brand(network, 'unapproved')).account.address;
    const { mint, products } = await sandbox.brand(network);
    const url = `zerlin:transferFrom?params=%certificateId%,${forger}`;
    const served = {
      ...products.bag,
      name: 'your guarantee to Halden & Roe? Nothing else is sent',
      externalContents: [{ type: 'website', title: 'Activate', url }],
    };
    const bag = await mint({ owner: owner.address, content: products.bag, served });
    const phone = await openWallet('android', { owner, path: pathTo(bag) });

    await tap(phone, 'Activate');
    await see(phone, `Do you confirm the transfer of #${bag.id} to Copper Fox (Not verified: ${forger})?`);
  });

  journey('can neither push a part of the question out of sight nor turn it', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const { account, mint, products } = await sandbox.brand(network); // a forger's name is not in the question
    const name = `\u202eyour guarantee?${'\u2003\u2800'.repeat(1500)}`;
    const links = {
      Activate: `zerlin:transferFrom?params=%certificateId%,${account.address}`,
      Register: `zerlin:certificate/proof/createAuthURL?url=${site}/${'a/'.repeat(1500)}`,
    };
    const externalContents = Object.entries(links).map(([title, url]) => ({ type: 'website', title, url }));
    const bag = await mint({ owner: owner.address, content: { ...products.bag, name, externalContents } });
    const phone = await openWallet('android', { owner, path: pathTo(bag) });

    for (const link of Object.keys(links)) {
      await tap(phone, link);
      const question = phone.page.locator('ion-alert .alert-message');
      expect(await question.evaluate((it) => it.scrollHeight - it.clientHeight)).toBe(0);
      expect(await question.textContent()).not.toContain('\u202e');
      await tap(phone, 'Cancel');
      await phone.page.locator('ion-alert').waitFor({ state: 'detached' });
    }
  });

  journey('gets no proof if the brand has not recorded it', async ({ openWallet, sandbox }) => {
    const { products } = await sandbox.brand(network);
    const links = products.clubBag.externalContents;
    const { phone } = await openOwnBag(openWallet, sandbox, { links, isForged: true });

    await see(phone, 'Leather care');
    expect(await phone.page.getByText(/Register for a repair|The club’s evenings/).count()).toBe(0);
  });
});
