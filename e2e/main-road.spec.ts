import { deployment, type Network } from '@zerlin/deployment';
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Device, Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { carouselCode, holdCode, passportCode } from './chunks.ts';
import { keyOf, newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks, type LookName } from './looks.ts';
import { openPassport, slideToClaim } from './passport.ts';
import {
  enterPin,
  loaderGone,
  lookForNews,
  openedAddresses,
  openLink,
  otherWallet,
  outlastToasts,
  pathOf,
  pressBackKey,
  see,
  tap,
  walletOn,
} from './wallet.ts';

const notReachable = 'This NFT does not exist or is not reachable';

const tabOf = ({ page }: Phone, name: string) => page.getByRole('tab', { name });

const ownerOf = async (sandbox: Sandbox, network: Network, { id }: Certificate): Promise<unknown> =>
  (await sandbox.chain(network)).read('smartAsset', 'ownerOf', [id]);

const starts = {
  async 'QR code'(phone, link) {
    await tabOf(phone, 'Scan').click();
    await phone.camera.hold(link);
  },
  'NFC tag': (phone, link) => phone.tapTag(link),
  'deep link': openLink,
} satisfies Record<string, (phone: Phone, link: string) => Promise<void>>;

describe('The main road', () => {
  // `mainnet` runs the first version of the protocol, and `polygon` the second.
  journey.for<[keyof typeof starts, Device, Network, LookName]>([
    ['QR code', 'android', 'mainnet', 'legacy'],
    ['QR code', 'iphone', 'polygon', 'legacy'],
    ['NFC tag', 'android', 'polygon', 'legacy'],
    ['deep link', 'iphone', 'mainnet', 'legacy'],
    ['deep link', 'android', 'polygon', 'redesigned'],
    ['NFC tag', 'android', 'mainnet', 'redesigned'],
  ])('leads from a %s to the collection, on %s and %s, in the %s look', async (road, { openWallet, sandbox }) => {
    const [start, device, network, look] = road;
    const { mint, products } = await sandbox.brand(network);
    const bag = await mint({ content: products.bag });
    const phone = await openWallet(device, { flips: looks[look].flips });
    const { page } = phone;
    await see(phone, 'It seems that you have nothing in your wallet');

    await starts[start](phone, bag.link);
    await see(phone, 'Welcome to the NFT revolution');
    await see(phone, 'Corso');
    await see(phone, looks[look].mark);
    await tabOf(phone, 'Scan').waitFor({ state: 'hidden' });
    await looks[look].leaveTour(phone);
    await slideToClaim(phone);

    await see(phone, 'Congratulations!');
    expect(await ownerOf(sandbox, network, bag)).toBe(await walletOn(phone));
    await tap(phone, 'Continue');
    await see(phone, 'Welcome to Zerlin Wallet!');
    expect(await page.getByText('You should backup your wallet').count()).toBe(0);
    await enterPin(phone, '47114711');
    await tap(phone, 'Backup later');
    await see(phone, 'You are the owner');

    const findInCollection = async (): Promise<void> => {
      await page.waitForURL('**/brand-product-list/**');
      await page.locator('app-product-brand').getByText('Corso').waitFor();
    };
    if (look === 'legacy') await tabOf(phone, 'NFT').click();
    else await tap(phone, /^Back$/); // its passport has no tab bar
    await findInCollection();
    await page.goto(new URL('/?ionic:animated=false', page.url()).href);
    await findInCollection();
  });

  journey('the redesigned introduction makes way for a claim that is quicker', async ({ openWallet, sandbox }) => {
    const { link } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('iphone', { flips: looks.redesigned.flips, path: '/assets/icon/favicon.svg' });
    const showIntroduction = await holdCode(phone, '`app-on-boarding`');
    await phone.page.goto(new URL('/?ionic:animated=false', phone.page.url()).href);
    await openLink(phone, link);
    await see(phone, 'Slide to claim the NFT');
    await expect.poll(() => phone.memory.secrets.get('ZerlinKeyStore_onBoardingStatus')).toBe('true');
    await slideToClaim(phone);
    showIntroduction();

    await tap(phone, 'Continue');
    await enterPin(phone, '47114711');
    await tap(phone, 'Backup later');
    await see(phone, 'You are the owner');
    await expect.poll(() => phone.page.locator('ion-modal').count()).toBe(0); // the tapped dialog is still closing
  });

  journey.for(lookNames)(
    'two slides send one transaction, and need no watcher (%s)',
    async (look, { openWallet, sandbox }) => {
      const watch = await (await sandbox.brand('mainnet')).mint();
      const chain = await sandbox.chain('mainnet');
      chain.fundingTime = 0;
      const phone = await openWallet('android', { owner: newOwner(), flips: looks[look].flips });
      await openPassport(phone, watch);
      sandbox.services.indexing.fail('*', 500);
      await chain.mineEachTransaction(false);

      await phone.page.getByRole('button', { name: 'Get ownership' }).evaluate((button: HTMLElement) => {
        button.click();
        button.click();
      });
      await expect.poll(() => chain.front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(1);
      await see(phone, 'Validating blockchain transaction');
      expect(await phone.page.getByText(/Congratulations!|You are the owner/).count()).toBe(0);
      await chain.mine();

      await see(phone, 'Congratulations!');
      await see(phone, 'You are the owner');
      expect(chain.front.asked('eth_sendRawTransaction')).toHaveLength(1);
    },
  );

  journey('the history shows the claim before the watcher has seen it', async ({ openWallet, sandbox }) => {
    const watch = await (await sandbox.brand('mainnet')).mint();
    sandbox.services.indexing.fail('/multichain/:chainType/contract/:contract/:event', 500);
    const phone = await openWallet('android');
    await openPassport(phone, watch);
    await tap(phone, 'History'); // fills the cache with the history before the claim
    await tap(phone, 'Close');

    await slideToClaim(phone);
    await tap(phone, 'Continue');
    await enterPin(phone, '47114711');
    await tap(phone, 'Backup later');
    await tap(phone, 'History');

    await see(phone, 'Ownership received');
  });

  journey('a brand that transfers by itself is asked, and the passport follows', async ({ openWallet, sandbox }) => {
    const { mint, products, deferredClaim } = await sandbox.brand('mainnet');
    const bag = await mint({ content: { ...products.bag, customAttributes: [deferredClaim] } });
    const chain = await sandbox.chain('mainnet');
    const phone = await openWallet('iphone', { owner: newOwner(), hasClock: true });
    await openPassport(phone, bag);
    let announceTransfer!: () => void;
    sandbox.services.indexing.fail('*', { late: new Promise<void>((resolve) => (announceTransfer = resolve)) });

    await slideToClaim(phone);
    await see(phone, 'It will appear soon in your wallet');
    await see(phone, 'You claimed this NFT and will receive it soon');
    announceTransfer();
    await lookForNews(phone);

    await see(phone, 'You are the owner');
    expect(chain.front.asked('eth_sendRawTransaction')).toEqual([]);
  });

  journey('the tour gives the tab bar back when it is left, and shows once', async ({ openWallet, sandbox }) => {
    const watch = await sandbox.sample('mainnet', 'pictures');
    const phone = await openWallet('android');
    await openLink(phone, watch.link);
    await see(phone, 'Welcome to the NFT revolution');

    await phone.page.locator('app-product-detail .back').click();
    await see(phone, 'It seems that you have nothing in your wallet');
    await tabOf(phone, 'Scan').waitFor();

    // The second link leads to the page that is already open.
    await openLink(phone, watch.link);
    await see(phone, 'Slide to claim the NFT');
    const reads = () => sandbox.services.analytics.events.filter((it) => it.event_type === 'SCREEN_product-detail');
    await expect.poll(() => reads().length).toBe(2);
    await openLink(phone, watch.link);
    await expect.poll(() => reads().length).toBe(3);
    await loaderGone(phone);
    expect(await phone.page.locator('app-onboarding-slider').count()).toBe(0);
  });
});

describe('A passport', () => {
  journey('that is slow to come can be left, and leaves no loader', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('android', { hasClock: true });
    await see(phone, 'It seems that you have nothing in your wallet');
    sandbox.services.issuer.fail('*', 'silent');
    await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/view`);
    await phone.page.locator('app-loader .shown').waitFor();
    await phone.page.clock.fastForward(3000); // for so long the loader covers the page

    await phone.page.locator('app-product-detail ion-spinner').waitFor();
    await pressBackKey(phone);
    await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
    await loaderGone(phone);
  });

  journey.for([
    ['legacy', 'Authentic', 'Verified brand identity'],
    ['redesigned', 'Protocol certification', 'Verified brand identity'],
    ['redesigned', 'See more', 'Lined with linen'],
  ] as const)(
    'takes its dialogs along when a tag opens another (%s, %s)',
    async ([look, button, text], { openWallet, sandbox }) => {
      const forgery = await sandbox.sample('mainnet', 'lying');
      const phone = await openWallet('android', { owner: newOwner(), flips: looks[look].flips });
      const { mint, products } = await sandbox.brand('mainnet');
      await openPassport(phone, await mint({ content: products.bag }));
      await tap(phone, button);
      await phone.page.locator('ion-modal').getByText(text).waitFor();

      await phone.tapTag(forgery.link);
      await see(phone, 'Not verified');
      await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
    },
  );

  journey(
    'of a link that starts the app appears complete, with one step of its tour',
    async ({ openWallet, sandbox }) => {
      const { link } = await (await sandbox.brand('mainnet')).mint();
      const referringParams = { '+clicked_branch_link': true, deeplink: link };
      const plugins = { BranchDeepLinks: { getLatestReferringParams: () => ({ referringParams }) } };
      const phone = await openWallet('android', { plugins, path: '/assets/icon/favicon.svg' });
      const release = await holdCode(phone, carouselCode);
      await phone.page.goto(new URL('/', phone.page.url()).href, { waitUntil: 'commit' });

      const isComplete = await phone.page.evaluate(
        () =>
          new Promise<boolean>((resolve) => {
            const look = (): void => {
              const passport = document.querySelector('app-product-detail:not(.ion-page-invisible)');
              if (passport) resolve(!!passport.querySelector('lib-product-heading'));
              else requestAnimationFrame(look);
            };
            look();
          }),
      );
      expect(isComplete).toBe(true);
      await see(phone, 'Welcome to the NFT revolution');
      expect(await phone.page.getByText('Scarce').isVisible()).toBe(false);
      release();
      await phone.page.locator('swiper-container:defined').waitFor();
    },
  );

  journey('opens from its list once it is read, and leads back there', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const product = /Meridian 36|Details unavailable/;
    await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const { issuer } = sandbox.services;
    for (const method of ['update.read', 'certificate.read']) issuer.fail(method, 500); // the phone must not know it yet
    const phone = await openWallet('android', { owner });
    const { front } = await sandbox.chain('mainnet');
    await see(phone, 'Details unavailable');
    let answer!: () => void;
    front.fail('*', { late: new Promise<void>((resolve) => (answer = resolve)) });
    await tap(phone, product);
    await phone.page.locator('app-loader .seen').waitFor();
    expect(await phone.page.locator('app-product-detail').count()).toBe(0);
    await pressBackKey(phone);
    await loaderGone(phone);

    await tap(phone, product);
    await openLink(phone, 'https://brand.localhost/faq');
    await phone.page.waitForURL('**/faq*');
    issuer.heal();
    answer();
    await loaderGone(phone);
    expect(pathOf(phone)).toBe('/faq');
    await pressBackKey(phone);

    await tap(phone, product);
    await see(phone, 'You are the owner');
    await tabOf(phone, 'Settings').click();
    await phone.page.locator('app-setting').waitFor();
    await tabOf(phone, 'NFT').click();

    await tap(phone, /^Back$/);
    await phone.page.waitForURL('**/brand-product-list/**');
  });

  journey('opens, though its link takes the test products on the screen away', async ({ openWallet, sandbox }) => {
    const { link } = await sandbox.sample('mainnet', 'pictures');
    const owner = newOwner();
    await (await sandbox.brand('testnet')).mint({ owner: owner.address });
    const preferences = { userChainType: '"testnet"' };
    const phone = await openWallet('android', { owner, preferences, path: '/assets/icon/favicon.svg' });
    const release = await holdCode(phone, passportCode);
    await phone.page.goto(new URL('/', phone.page.url()).href);
    await see(phone, 'Meridian 36');

    const emptied = phone.page.waitForEvent('requestfinished', (it) => /multichain.mainnet.nft.*list/.test(it.url()));
    await openLink(phone, link);
    await emptied;
    release();
    await see(phone, 'Slide to claim the NFT');
  });

  journey("that the wallet can't claim leads to the brand's own claim", async ({ openWallet, sandbox }) => {
    const { link } = await sandbox.sample('mainnet', 'fallbackClaim');
    const phone = await openWallet('android', { owner: newOwner() });
    await openLink(phone, link);
    await tap(phone, 'Claim it on our website');

    await expect.poll(() => openedAddresses(phone)).toEqual([`${deployment.brandWebsite}/claim`]);
    await loaderGone(phone);
    expect(await phone.page.locator('ion-toast').count()).toBe(0);
  });
});

describe('The counterfeit', () => {
  journey.for([
    ['lying', 'These product details are not the ones that were originally recorded.'],
    ['tampered', 'These brand details are not the ones that the issuer registered.'],
    ['unapproved', 'Nobody has confirmed that the issuer is the brand it claims to be.'],
  ] as const)('the %s certificate shows as what it is', async ([sample, reason], { openWallet, sandbox }) => {
    const { link } = await sandbox.sample('mainnet', sample);
    const phone = await openWallet('android');
    await openLink(phone, link);

    await tap(phone, 'Not verified');
    await see(phone, 'Not an authentic NFT');
    await see(phone, reason);
    expect(await phone.page.locator('app-onboarding-slider').count()).toBe(0);
  });

  journey(
    'a proof or a claim is not that of the certificate whose id rounds alike',
    async ({ openWallet, sandbox }) => {
      const [brand, forger] = [await sandbox.brand('mainnet'), await sandbox.brand('mainnet', 'unapproved')];
      const [chain, id, passphrase] = [await sandbox.chain('mainnet'), 2n ** 53n + 1n, 'sesame'];
      await brand.mint({ id: String(id) as never, passphrase });
      await forger.mint({ id: Number(id), passphrase });
      const key = await chain.read('smartAsset', 'tokenHashedAccess', [id, 1]);
      await chain.send(forger.account.privateKey, 'smartAsset', 'addTokenAccess', [Number(id), key, true, 2]);
      const page = `https://forger.localhost/tab/brand-list/product-detail/mainnet/${id}/${passphrase}`;
      const owner = newOwner();
      const phone = await openWallet('android', { owner });

      await openLink(phone, `${page}/proof`);
      await see(phone, 'This proof is not valid');

      await openLink(phone, `${page}/requestOwnership`);
      await slideToClaim(phone);
      await see(phone, 'Congratulations!');
      expect(await chain.read('smartAsset', 'ownerOf', [id])).toBe(owner.address);
    },
  );

  journey(
    'a brand that has lost its approval is not verified, though it is cached',
    async ({ openWallet, sandbox }) => {
      const [{ account, mint }, chain] = [await sandbox.brand('mainnet', 'labelled'), await sandbox.chain('mainnet')];
      const sendAsMaker = (name: string) =>
        chain.send(chain.accounts.maker.privateKey, 'identity', name, [account.address]);
      const phone = await openWallet('android', { owner: newOwner(), hasClock: true });
      await openPassport(phone, await mint());
      await phone.page.getByRole('button', { name: 'Authentic' }).waitFor();

      await sendAsMaker('removeAddressFromApprovedList');
      await phone.page.clock.fastForward(1000); // reads of one moment share an answer
      try {
        await phone.send('App', 'resume');
        await tap(phone, 'Not verified');
        await see(phone, 'Nobody has confirmed that the issuer is the brand it claims to be.');
      } finally {
        await sendAsMaker('addAddressToApprovedList');
      }
    },
  );

  journey('a certificate that somebody else has just claimed is refused', async ({ openWallet, sandbox }) => {
    const watch = await (await sandbox.brand('mainnet')).mint();
    const [phone, rival] = await Promise.all([
      openWallet('android', { owner: newOwner() }),
      openWallet('iphone', { owner: newOwner() }),
    ]);
    await Promise.all([openPassport(phone, watch), openPassport(rival, watch)]);
    await slideToClaim(rival);
    await see(rival, 'Congratulations!');

    await slideToClaim(phone);
    await see(phone, 'Somebody else has just claimed it.');
    await tap(phone, 'OK');

    await see(phone, "You can't get ownership");
    await loaderGone(phone);
    expect(await phone.page.getByText('Congratulations!').count()).toBe(0);
  });

  journey(
    'a wrong passphrase, a vanished brand and an unknown network end in a message',
    async ({ openWallet, sandbox }) => {
      const { id, link, passphrase } = await (await sandbox.brand('mainnet')).mint();
      const unreachable = await sandbox.sample('mainnet', 'unreachable');
      const phone = await openWallet('iphone');

      for (const open of [
        () => openLink(phone, link.replace(passphrase, 'wrong')),
        () => openLink(phone, unreachable.link),
        () => phone.follow(`/tab/brand-list/product-detail/nowhere/${id}`),
      ]) {
        await open();
        await phone.page.getByRole('heading', { name: notReachable }).waitFor();
        await tap(phone, 'Back');
        await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
      }
      await tabOf(phone, 'Scan').waitFor();
    },
  );

  journey('the owner of a certificate whose brand has vanished is still its owner', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const { id } = await (await sandbox.brand('mainnet', 'vanished')).mint({ owner: owner.address });
    const path = `/tab/brand-list/product-detail/mainnet/${id}`;
    const phone = await openWallet('android', { owner, path, hasClock: true });

    await phone.page.locator('ion-toast').getByText(notReachable).waitFor();
    await outlastToasts(phone);
    const backdrop = phone.page.locator('app-not-exist-toast');
    expect(await backdrop.isVisible()).toBe(true);
    await backdrop.click({ position: { x: 200, y: 150 } });
    await backdrop.waitFor({ state: 'hidden' });
    await see(phone, 'You are the owner');
    expect(await phone.page.getByRole('button', { name: /Authentic|Not verified/ }).count()).toBe(0);
  });
});

describe('The passport of an owner', () => {
  journey.for([
    {
      look: 'legacy',
      received: 'Ownership received',
      refuse: 'Refuse',
      accepted: 'Event is accepted',
      refused: 'Event is refused',
    },
    {
      look: 'redesigned',
      received: 'NFT received by',
      refuse: 'Decline',
      accepted: /^Accepted$/,
      refused: /^Declined$/,
    },
  ] as const)(
    'takes the answers to events, and closes when the certificate leaves: $look',
    async ({ look, received, refuse, accepted, refused }, { openWallet, sandbox }) => {
      const brand = await sandbox.brand('mainnet');
      const chain = await sandbox.chain('mainnet');
      const owner = newOwner();
      const watch = await brand.mint({ owner: owner.address });
      await brand.event(watch);
      await brand.event(watch);
      const path = `/tab/brand-list/product-detail/mainnet/${watch.id}`;
      const phone = await openWallet('android', { owner, flips: looks[look].flips, path, hasClock: true });
      const { page } = phone;
      const answerButtons = page.getByRole('button', { name: 'Accept', exact: true });
      /** The redesigned history has a sheet for each event, and a dot on the pending ones. */
      const openPendingEvent = async () => {
        await tap(phone, /^History/);
        await see(phone, received);
        const pendingRow = page.locator('app-history-modal app-list-item', { has: page.locator('.icon-notif') });
        if (look === 'redesigned') await pendingRow.first().click();
      };

      await page.getByText('2', { exact: true }).waitFor(); // events to answer
      await openPendingEvent();
      chain.front.fail('eth_sendRawTransaction', new Error('refused'), 1);
      await answerButtons.first().click();
      await see(phone, 'An error occured');
      expect(await page.getByText(accepted).count()).toBe(0);

      chain.front.forget();
      await answerButtons.first().evaluate((button: HTMLElement) => {
        button.click();
        button.click();
        document.dispatchEvent(new Event('backbutton')); // closes nothing that is being sent
      });
      await see(phone, accepted);
      expect(chain.front.asked('eth_sendRawTransaction')).toHaveLength(1);
      await tap(phone, 'Close');
      await openPendingEvent();
      await tap(phone, refuse);
      await see(phone, refused);
      await answerButtons.waitFor({ state: 'detached' });
      expect(await chain.read('eventZerlin', 'pendingEventsLength', [watch.id])).toBe(0n);
      expect(await chain.read('eventZerlin', 'eventsLength', [watch.id])).toBe(1n);
      await tap(phone, 'Close');
      await page.getByRole('button', { name: 'History', exact: true }).waitFor();

      const event = await brand.event(watch);
      await phone.send('App', 'resume');
      await page.getByText('1', { exact: true }).waitFor();
      await openPendingEvent();
      await answerButtons.waitFor();
      await chain.send(keyOf(owner), 'store', 'acceptEvent', [event, owner.address]); // on the owner's other phone
      await phone.send('App', 'resume');
      await answerButtons.waitFor({ state: 'detached' });
      await tap(phone, 'Close');

      await chain.send(keyOf(owner), 'smartAsset', 'transferFrom', [owner.address, otherWallet, watch.id]);
      await lookForNews(phone);
      await page.locator('app-product-detail').waitFor({ state: 'detached' });
    },
  );
});
