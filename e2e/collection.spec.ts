import type { Device, Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { fillCollection, ownedList, storePendingBag } from './collection.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks, type LookName } from './looks.ts';
import {
  enterWords,
  loaderGone,
  lookForNews,
  otherPhrase,
  otherWallet,
  outlastToasts,
  pathOf,
  pressBackKey,
  see,
  slidesOut,
  tap,
  unlock,
  walletOn,
  windTo,
} from './wallet.ts';

const badgeIssuer = '0x773211AaCfde8782Ba241fddb471925B4A41d209';
const anyTile = Object.values(looks)
  .map(({ tiles }) => tiles)
  .join();
const tiles = ({ page }: Phone) => page.locator(anyTile).filter({ visible: true });
const textsOf = async (phone: Phone): Promise<string[]> =>
  (await tiles(phone).allInnerTexts()).map((text) => text.replace(/\s+/g, ' '));
const backArrow = ({ page }: Phone) => page.locator('app-product-brand').getByRole('button', { name: 'Back' });
const openTab = ({ page }: Phone, name: string): Promise<void> => page.getByRole('tab', { name }).click();
const hasLeftApp = ({ calls }: Phone): boolean => calls.some(({ method }) => method === 'minimizeApp');

describe('The collection', () => {
  journey.for<[Device, LookName]>([
    ['android', 'legacy'],
    ['iphone', 'legacy'],
    ['iphone', 'redesigned'],
  ])(
    'on %s, in the %s look, has a tile for each brand and one for the badges, and each leads to its list',
    async ([device, look], { openWallet, sandbox }) => {
      const owner = newOwner();
      await fillCollection(owner.address, sandbox);
      const phone = await openWallet(device, { ...noBackup, owner, flips: looks[look].listFlips });
      await tap(phone, 'Backup later');
      const all = ['Halden & Roe', 'Copper Fox Not verified', 'Lumen Atelier', 'POAP'].map(
        (it) => `${it} ${looks[look].single}`,
      );
      await expect.poll(() => textsOf(phone)).toEqual(all);
      await see(phone, 'Avoid any losses. Backup your wallet.');

      await tap(phone, 'Copper Fox');
      await expect.poll(() => textsOf(phone)).toEqual(['Corso Not verified']);
      const sliding = device === 'iphone' && slidesOut(phone, 'app-product-brand');
      await backArrow(phone).click();
      await sliding;
      await tap(phone, 'POAP');
      await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list/poap-nft-list');

      const { address } = (await sandbox.brand('mainnet', 'unapproved')).account;
      const tapped = () => sandbox.services.analytics.events.find((it) => it.event_type === 'brand-list_clickOnBrand');
      await expect.poll(() => tapped()?.event_properties).toMatchObject({ address });
    },
  );

  journey('is current on return, though the watcher has seen no transfer', async ({ openWallet, sandbox }) => {
    sandbox.services.indexing.fail('/multichain/:chainType/contract/:contract/:event', 500);
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    await see(phone, 'It seems that you have nothing in your wallet');
    await openTab(phone, 'Settings');
    await phone.page.locator('app-setting').waitFor();
    const { mint, products } = await sandbox.brand('mainnet');
    await mint({ owner: owner.address });

    await openTab(phone, 'NFT');
    await expect.poll(() => textsOf(phone)).toEqual(['Meridian 36']);

    await phone.follow('/faq'); // a page outside the tabs
    await see(phone, 'Question 1');
    await mint({ owner: owner.address, content: products.bag });
    await pressBackKey(phone);
    await expect.poll(async () => (await textsOf(phone)).sort()).toEqual(['Corso', 'Meridian 36']);
  });

  journey('follows an incoming transfer, and reminds of the backup', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { hasClock: true });
    await see(phone, 'It seems that you have nothing in your wallet');
    await (await sandbox.brand('mainnet')).mint({ owner: await walletOn(phone) });
    await lookForNews(phone);

    await tap(phone, 'Backup later');
    await expect.poll(() => textsOf(phone)).toEqual(['Halden & Roe 1 Article']);
  });

  journey('of one brand shows what arrives just after a tap on its tab', async ({ openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand('mainnet');
    const owner = newOwner();
    await mint({ owner: owner.address });
    const phone = await openWallet('android', { owner, hasClock: true });
    await expect.poll(() => textsOf(phone)).toEqual(['Meridian 36']);
    await lookForNews(phone);

    const { indexing } = sandbox.services;
    const reads = () => indexing.asked(ownedList).length;
    const readsInAMoment = async () => {
      indexing.forget();
      await phone.page.waitForTimeout(500);
      return reads();
    };
    await expect.poll(readsInAMoment).toBe(0); // the first product can be news, too
    await openTab(phone, 'NFT');
    await expect.poll(reads).toBe(1);
    await mint({ owner: owner.address, content: products.bag });
    await windTo(phone, 'You have received a new NFT', 250);
    await expect.poll(async () => (await textsOf(phone)).sort()).toEqual(['Corso', 'Meridian 36']);
  });

  journey.for(['/tab/brand-list/poap-nft-list', '/tab/brand-list'])(
    'reminds of the backup in its redesigned look also for the sake of badges (%s)',
    async (firstPage, { openWallet, sandbox }) => {
      const owner = newOwner();
      sandbox.services.badges.give(owner.address);
      let answer!: () => void;
      const late = new Promise<void>((resolve) => (answer = resolve));
      const { indexing } = sandbox.services;
      indexing.fail(ownedList, { late });
      const flips = looks.redesigned.listFlips;
      const phone = await openWallet('android', { ...noBackup, owner, flips, hasClock: true });
      await expect.poll(() => indexing.asked(ownedList).length).toBeGreaterThan(0);
      if (firstPage === '/tab/brand-list') {
        await phone.page.clock.fastForward(3000); // for so long it waits to learn which list to start with
        await phone.page.getByRole('progressbar', { name: 'Loading' }).waitFor();
      }
      answer();

      await tap(phone, 'Backup later');
      expect(pathOf(phone)).toBe(firstPage);
    },
  );

  journey('offers an empty wallet on an iPhone the backups in iCloud, once', async ({ openWallet }) => {
    const phone = await openWallet('iphone', { path: '/faq' });
    phone.memory.iCloud.set('backups', { [`backup-${otherWallet}-1700000000000`]: { mnemonic: 'sealed' } });
    const lookUps = () => phone.calls.filter(({ plugin }) => /cloud/i.test(plugin)).length;
    await walletOn(phone);
    await phone.follow('/tab/brand-list');
    await see(phone, 'Yes, import my backed up wallet');
    await phone.page.keyboard.press('Escape');
    await phone.page.locator('ion-popover').waitFor({ state: 'detached' });
    const before = lookUps();

    await openTab(phone, 'Settings');
    await phone.page.locator('app-setting').waitFor();
    await openTab(phone, 'NFT');
    await tap(phone, 'Scan your first QR Code');
    await phone.page.waitForURL('**/tab/scan-full-page');
    expect(before).toBeGreaterThan(0);
    expect(lookUps()).toBe(before);
  });

  journey.for(lookNames)(
    'offers no backup to a list of test products, but to the real one behind it (%s)',
    async (look, { openWallet }) => {
      const phone = await openWallet('iphone', {
        path: '/faq',
        flips: looks[look].listFlips,
        preferences: { userChainType: '"testnet"' },
      });
      phone.memory.iCloud.set('backups', { [`backup-${otherWallet}-1700000000000`]: { mnemonic: 'sealed' } });
      await walletOn(phone);
      await phone.follow('/tab/brand-list');
      await see(phone, 'You have no test products');
      expect(await phone.page.getByText('Recover your wallet').count()).toBe(0);

      await tap(phone, 'Leave test mode');
      await see(phone, 'Yes, import my backed up wallet');
      await see(phone, 'Recover your wallet');
    },
  );

  journey('is that of the imported wallet after an import', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    await (await sandbox.brand('mainnet', 'labelled')).mint({ owner: owner.address });
    const phone = await openWallet('android', { ...noBackup, owner });
    await tap(phone, 'Backup later');
    await expect.poll(() => textsOf(phone)).toEqual(['Meridian 36']);
    const formerList = pathOf(phone);

    await unlock(phone, '/backup-import');
    await enterWords(phone, otherPhrase);
    await tap(phone, 'Confirm');
    await tap(phone, 'Confirm import');
    await tap(phone, 'I know what I am doing');
    await see(phone, 'It seems that you have nothing in your wallet');

    await phone.follow(formerList);
    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
    await see(phone, 'It seems that you have nothing in your wallet');
    expect(await textsOf(phone)).toEqual([]);
  });

  journey.for(lookNames)(
    'leaves the tab bar usable while it loads, and shows without the SDK (%s)',
    async (look, { openWallet, sandbox }) => {
      const owner = newOwner();
      await fillCollection(owner.address, sandbox);
      let answer!: () => void;
      const late = new Promise<void>((resolve) => (answer = resolve));
      const { contracts, indexing } = sandbox.services;
      indexing.fail(ownedList, { late });
      contracts.fail('*', 'silent'); // the SDK can't start
      const phone = await openWallet('android', { owner, flips: looks[look].listFlips, hasClock: true });

      await expect.poll(() => indexing.asked(ownedList).length).toBeGreaterThan(0);
      await phone.page.clock.fastForward(3000); // for so long it waits to learn which list to start with
      await phone.page.getByRole('progressbar', { name: 'Loading' }).waitFor();
      await openTab(phone, 'Scan');
      await phone.page.getByRole('tablist').waitFor({ state: 'hidden' });
      await pressBackKey(phone);
      answer();
      await expect.poll(() => textsOf(phone)).toHaveLength(4);
      await phone.page.getByRole('tab', { name: 'NFT', selected: true }).waitFor();
    },
  );

  journey.for(lookNames)(
    'has the badges that lie on the phone beside the error of an outage, without any question (%s)',
    async (look, { openWallet, sandbox }) => {
      const owner = newOwner();
      const storage = {
        'poap-cached-wallet': owner.address,
        'poap-identity': JSON.stringify({ data: { name: 'Badges' }, address: badgeIssuer }),
        'poap-list': JSON.stringify([{ tokenId: '7', event: { name: 'Open day' } }]),
      };
      const { api, badges, indexing } = sandbox.services;
      for (const service of [api, badges, indexing]) service.fail('*', 500);
      const phone = await openWallet('android', { owner, flips: looks[look].listFlips, storage, hasClock: true });
      const { clock } = phone.page;
      const identityReads = () => api.asked('/identity/:network/:address').length;

      await see(phone, 'Your collection could not be loaded');
      await expect.poll(() => textsOf(phone)).toEqual(['Badges Refreshing...']);
      await expect.poll(() => clock.fastForward(2000).then(identityReads)).toBe(4);
      await openTab(phone, 'Settings');
      await phone.page.locator('app-setting').waitFor();
      await openTab(phone, 'NFT');
      await expect.poll(() => textsOf(phone)).toHaveLength(1);
      await clock.fastForward(10_000);
      expect(await phone.page.getByText('Service unavailable!').count()).toBe(0);
      expect(identityReads()).toBeGreaterThan(4); // it is read again with the lists
    },
  );
});

describe('A brand’s list', () => {
  journey(
    'has a neutral logo for a brand without a genuine one, once that is known',
    async ({ openWallet, sandbox }) => {
      const owner = newOwner();
      const { account, mint } = await sandbox.brand('mainnet', 'unapproved');
      await mint({ owner: owner.address });
      let answer!: () => void;
      const late = new Promise<void>((resolve) => (answer = resolve));
      sandbox.services.contracts.fail('*', { late }); // without these the wallet can't ask for the approval
      const phone = await openWallet('android', { owner });
      const logo = phone.page.locator('app-brand-nft-list').getByRole('button', { name: 'Copper Fox' });
      await logo.waitFor();
      expect(await logo.locator('img').count()).toBe(0);

      answer();
      await logo.locator('img[src*="default-images"]').waitFor();
      await logo.click();
      await expect.poll(() => pathOf(phone)).toContain(`brand-page/${account.address}`);
    },
  );

  journey.for(lookNames)(
    'has only a heading for screen readers until its brand is known (%s)',
    async (look, { openWallet, sandbox }) => {
      sandbox.services.indexing.fail(ownedList, 'silent');
      const phone = await openWallet('android', {
        owner: newOwner(),
        flips: looks[look].listFlips,
        path: `/tab/brand-list/brand-product-list/${otherWallet}`,
      });
      const heading = phone.page.locator('app-product-brand').getByRole('heading', { name: 'Your collection' });
      await heading.waitFor({ state: 'attached' });
      expect((await heading.getByText('Your collection').boundingBox())?.width).toBe(1);
    },
  );

  journey.for(lookNames)(
    'is the first page of a wallet with one brand, until a second one comes (%s)',
    async (look, { openWallet, sandbox }) => {
      const owner = newOwner();
      const { account, mint } = await sandbox.brand('mainnet');
      await mint({ owner: owner.address });
      const phone = await openWallet('android', { owner, flips: looks[look].listFlips, hasClock: true });
      await expect.poll(() => textsOf(phone)).toEqual(['Meridian 36']);
      const list = `/tab/brand-list/brand-product-list/${account.address}`;
      expect(pathOf(phone)).toBe(list);
      expect(await backArrow(phone).count()).toBe(0);

      await tap(phone, 'Meridian 36');
      await phone.page.waitForURL('**/product-detail/**');
      await openTab(phone, 'NFT');
      await expect.poll(() => pathOf(phone)).toBe(list);
      await expect.poll(async () => pressBackKey(phone).then(() => hasLeftApp(phone))).toBe(true);
      expect(pathOf(phone)).toBe(list);

      await (await sandbox.brand('mainnet', 'unapproved')).mint({ owner: owner.address });
      await lookForNews(phone);
      await backArrow(phone).waitFor();
      await outlastToasts(phone); // they cover the arrow
      await backArrow(phone).click();
      const all = ['Halden & Roe', 'Copper Fox Not verified'].map((brand) => `${brand} ${looks[look].single}`);
      await expect.poll(() => textsOf(phone)).toEqual(all);
    },
  );

  journey('opens no product over a page that a link has opened meanwhile', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const { mint } = await sandbox.brand('mainnet');
    await mint({ owner: owner.address });
    const phone = await openWallet('android', { owner, hasClock: true });
    await see(phone, 'Meridian 36');
    const { front } = await sandbox.chain('mainnet');
    front.fail('*', 'silent');
    front.forget();
    await tap(phone, 'Meridian 36');
    await expect.poll(() => front.asked().length).toBeGreaterThan(0);

    await phone.follow('/faq');
    await see(phone, 'Question 1');
    await phone.page.clock.runFor(5000);
    await loaderGone(phone);
    expect(pathOf(phone)).toBe('/faq');
  });

  journey('makes nobody wait twice for a product that can’t be read', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const { mint } = await sandbox.brand('mainnet');
    await mint({ owner: owner.address });
    for (const method of ['update.read', 'certificate.read']) sandbox.services.issuer.fail(method, 500);
    const phone = await openWallet('android', { owner, hasClock: true });
    const { clock } = phone.page;
    await see(phone, 'Details unavailable');
    (await sandbox.chain('mainnet')).front.fail('*', 'silent');
    await tap(phone, /Details unavailable/);
    await phone.page.locator('app-loader .shown').waitFor();

    await clock.pauseAt((await phone.page.evaluate(() => Date.now())) + 3500); // the list waits for 3 seconds
    const ownSpinner = phone.page.locator('app-product-detail ion-spinner');
    for (let steps = 0; steps < 20 && !(await ownSpinner.isVisible()); steps++) await clock.runFor(100);
    expect(await ownSpinner.isVisible()).toBe(true);
    await clock.resume();
    await loaderGone(phone);
  });

  journey.for(lookNames)(
    'marks a shared link’s promise, which changes nothing about its brand and leads to its own route (%s)',
    async (look, { openWallet, sandbox }) => {
      const owner = newOwner();
      await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
      const { id, storage } = await storePendingBag(sandbox);
      const phone = await openWallet('iphone', { owner, flips: looks[look].listFlips, storage });

      await expect.poll(() => textsOf(phone)).toEqual(['Meridian 36', expect.stringContaining('Could not be checked')]);
      await see(phone, 'Claim in progress');
      await phone.page.locator('app-product-brand').getByRole('heading', { name: 'Halden & Roe' }).waitFor();
      await phone.page.locator('app-product-brand img[src*="Halden"]').first().waitFor();
      await tap(phone, 'Corso');
      await phone.page.waitForURL(`**/tab/brand-list/pending/mainnet/${id}`);
    },
  );

  journey.for(lookNames)(
    'has a tile that opens a certificate whose content can’t be read (%s)',
    async (look, { openWallet, sandbox }) => {
      const owner = newOwner();
      const { mint, products } = await sandbox.brand('mainnet');
      const served = { ...products.watch, $schema: 'https://forger.example/schema' };
      const { id } = await mint({ owner: owner.address, served });
      const phone = await openWallet('android', { owner, flips: looks[look].listFlips });

      await tap(phone, new RegExp(`Certificate ${id}.* Details unavailable`));
      await phone.page.waitForURL(`**/product-detail/mainnet/${id}`);
    },
  );

  journey.for(lookNames)('tells the same id on two networks apart (%s)', async (look, { openWallet, sandbox }) => {
    const owner = newOwner();
    const { id } = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const { mint, products } = await sandbox.brand('polygon');
    await mint({ id, owner: owner.address, content: products.bag });
    const phone = await openWallet('android', { owner, flips: looks[look].listFlips });

    for (const [name, network] of Object.entries({ Corso: 'polygon', 'Meridian 36': 'mainnet' })) {
      await tap(phone, name);
      await phone.page.waitForURL(`**/product-detail/${network}/${id}`);
      await openTab(phone, 'NFT');
    }
  });

  journey.for(lookNames)(
    'grows as it is scrolled, the newest claim first (%s)',
    async (look, { openWallet, sandbox }) => {
      const owner = newOwner();
      const [chain, brand] = await Promise.all([sandbox.chain('mainnet'), sandbox.brand('mainnet')]);
      await brand.mintAll(Array(29).fill({ owner: owner.address }));
      await chain.setTime((await chain.logs('smartAsset', 'Transfer')).at(-1)!.timestamp + 5);
      await brand.mint({ owner: owner.address, content: brand.products.bag });
      const phone = await openWallet('android', { owner, flips: looks[look].listFlips });

      await expect.poll(() => textsOf(phone)).toEqual(['Corso', ...Array<string>(9).fill('Meridian 36')]);
      const scrollDown = async (): Promise<number> => {
        await tiles(phone).last().scrollIntoViewIfNeeded();
        return tiles(phone).count();
      };
      await expect.poll(scrollDown).toBe(30);
    },
  );
});

journey.for(lookNames)(
  'A product without a name goes by its id on every screen (%s)',
  async (look, { openWallet, sandbox }) => {
    const owner = newOwner('4711');
    const { mint, products, send } = await sandbox.brand('mainnet');
    const watch = await mint({ owner: owner.address, content: { ...products.watch, name: '' } });
    await send(watch);
    const name = `#${watch.id}`;
    const { flips = [], listFlips = [], showCode } = looks[look];
    const redesign = look === 'redesigned' ? [...flips, ...listFlips, 'newNotificationsPage'] : undefined;
    const phone = await openWallet('android', { owner, flips: redesign });

    await expect.poll(() => textsOf(phone)).toEqual([name]);
    await tap(phone, name);
    await phone.page.getByRole('heading', { name, exact: true }).waitFor();
    await showCode(phone, 'Prove');
    if (look === 'legacy') await phone.page.locator('ion-modal').getByText(name, { exact: true }).waitFor();
    await phone.page.keyboard.press('Escape');

    await phone.follow('/tab/noti');
    await phone.page.getByRole('button', { name }).filter({ visible: true }).click();
    await see(phone, 'Welcome to the family');
    if (look === 'redesigned') await phone.page.getByRole('heading', { name, exact: true }).waitFor();
  },
);
