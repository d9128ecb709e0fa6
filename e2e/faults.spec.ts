import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { parseEther, toHex } from 'viem';
import { describe, expect } from 'vitest';
import { messageList, ownedList } from './collection.ts';
import { dapps } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey, type OpenWallet } from './journey.ts';
import { looks, startTransferToAddress } from './looks.ts';
import {
  chooseFromMenu,
  openOwnBag,
  openPassport,
  openRedesignedPassport,
  skipTour,
  slideToClaim,
} from './passport.ts';
import {
  enterPin,
  keepToasts,
  loaderGone,
  openDeveloperTools,
  openLink,
  openOlderScanner,
  otherWallet,
  see,
  tap,
} from './wallet.ts';

type Service = Pick<Sandbox['services']['indexing'], 'asked' | 'fail' | 'forget' | 'heal'>;

type Fault = 'silent' | 500 | 'no JSON';

/** A road, up to the moment at which its service is asked. */
interface Road {
  service: Service;
  /** The route or JSON-RPC method that fails. By default all do. */
  request?: string;
  /** Asks the service. */
  walk(): Promise<unknown>;
  /** The text that tells of the failure, and the one that tells of success. */
  failure: string | RegExp | Record<Fault, string | RegExp>;
  success: string;
  /** What the user does after the failure, once the service is back. */
  retry(): Promise<unknown>;
}

/** How often a text or label is shown, also in a page that the wallet frames. */
async function countShown({ page }: Phone, text: string): Promise<number> {
  const loaded = page.frames().filter((frame) => frame.url()); // any other would be waited for
  const counts = loaded.map((frame) =>
    frame.getByText(text).or(frame.getByLabel(text)).filter({ visible: true }).count(),
  );
  return (await Promise.all(counts)).reduce((sum, count) => sum + count, 0);
}

/** What tells that an action failed. Which one comes is open: winding the clock on can time out other requests, too. */
const notDone = /An error occured|Please check your connection|is not confirmed yet/;

/** The texts after each fault. Silence leaves open what was done, and nonsense can be a hotspot's login page. */
const toldAfter = (answer: string): Record<Fault, string | RegExp> => ({
  silent: notDone,
  500: answer,
  'no JSON': new RegExp(`${answer}|Please check your connection`),
});
const failed = toldAfter('An error occured');
const claimUnconfirmed = toldAfter('Your claim is not confirmed yet');

const emptyCollection = 'It seems that you have nothing in your wallet';

const readingMessages =
  (...flips: string[]) =>
  async (openWallet: OpenWallet, { brand, services }: Sandbox): Promise<Road> => {
    const owner = newOwner();
    const { mint, send } = await brand('mainnet');
    await send(await mint({ owner: owner.address }));
    let phone: Phone;
    return {
      service: services.indexing,
      request: messageList,
      walk: async () => (phone = await openWallet('android', { owner, flips, path: '/tab/noti' })),
      failure: 'Your messages could not be loaded',
      success: 'Welcome to the family',
      retry: () => tap(phone, 'Try again'),
    };
  };

/** A wallet with one certificate is started at a list. */
function readingAtStart(pathOf: (brand: string) => string, success: string, flips: readonly string[] = []) {
  return async (openWallet: OpenWallet, { brand, services }: Sandbox): Promise<Road> => {
    const owner = newOwner();
    const { account, mint } = await brand('mainnet');
    await mint({ owner: owner.address });
    let phone: Phone;
    return {
      service: services.indexing,
      request: ownedList,
      walk: async () => (phone = await openWallet('android', { owner, flips, path: pathOf(account.address) })),
      failure: 'Your collection could not be loaded',
      success,
      retry: () => tap(phone, 'Try again'),
    };
  };
}

/** Connects an app. Returns the phone, and the app's wish to be paid, which the user is to answer. */
async function connectShop(openWallet: OpenWallet): Promise<{ phone: Phone; ask: () => void }> {
  const phone = await openWallet('android', { owner: newOwner() });
  const { uri, session, request } = await dapps.version1(new URL(phone.page.url()).origin);
  await openLink(phone, uri);
  await tap(phone, 'Connect');
  const [from] = (await session).accounts;
  await tap(phone, 'Done');
  const payment = { from, to: otherWallet, value: toHex(parseEther('0.2')) };
  const ask = () => void request('eth_sendTransaction', [payment]).catch(() => undefined); // the user learns of a failure
  return { phone, ask };
}

/** A row for each road: its name, and the way to its start. */
const roads: [string, (openWallet: OpenWallet, sandbox: Sandbox) => Promise<Road>][] = [
  [
    'reading a passport',
    async (openWallet, { brand, services }) => {
      const { mint, products } = await brand('mainnet');
      const { id, passphrase } = await mint({ content: products.bag });
      const phone = await openWallet('android');
      await see(phone, emptyCollection);
      return {
        service: services.issuer,
        walk: () => phone.follow(`/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/view`),
        failure: 'This NFT does not exist or is not reachable',
        success: 'Corso',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'opening a link',
    async (openWallet, { brand, chain }) => {
      const { mint, products } = await brand('mainnet');
      const { link } = await mint({ content: products.bag });
      const phone = await openWallet('android');
      await see(phone, emptyCollection);
      await keepToasts(phone);
      const open = () => openLink(phone, link);
      return {
        service: (await chain('mainnet')).front,
        request: 'eth_call',
        walk: open,
        failure: 'This code could not be checked.',
        success: 'Corso',
        retry: open,
      };
    },
  ],
  [
    'recognising a product in a photo',
    async (openWallet, { brand, services }) => {
      const { mint, products } = await brand('mainnet');
      const { id, passphrase } = await mint({ content: products.bag });
      const service = services['share/zozidlink'];
      service.product = { certificateId: id, passphrase };
      const phone = await openWallet('android', { flips: ['zozid'] });
      await openOlderScanner(phone);
      await keepToasts(phone);
      const photograph = () => tap(phone, 'Take the photo');
      return { service, walk: photograph, failure: failed, success: 'Corso', retry: photograph };
    },
  ],
  [
    'claiming',
    async (openWallet, { brand, chain }) => {
      const { mint, products } = await brand('mainnet');
      const phone = await openWallet('android');
      await openPassport(phone, await mint({ content: products.bag }));
      return {
        service: (await chain('mainnet')).front,
        request: 'eth_sendRawTransaction',
        walk: () => slideToClaim(phone),
        failure: failed,
        success: 'Congratulations!',
        retry: () => tap(phone, 'OK').then(() => slideToClaim(phone)),
      };
    },
  ],
  [
    'reading the redesigned history',
    async (openWallet, { brand, services }) => {
      const owner = newOwner();
      const { id } = await (await brand('mainnet')).mint({ owner: owner.address });
      const phone = await openWallet('android', { owner, flips: looks.redesigned.flips });
      await keepToasts(phone);
      const open = () => tap(phone, /^History/);
      return {
        service: services.indexing,
        request: '/:chainId/contract/:address/:event',
        walk: async () => {
          await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}`);
          void open().catch(() => undefined); // the passport itself waits for a silent service
        },
        failure: /Please check your connection|This NFT does not exist or is not reachable/,
        success: 'NFT received by',
        retry: async () => {
          const readAgain = phone.page.getByRole('button', { name: 'Try again' });
          if (await readAgain.isVisible()) await readAgain.click();
          await open();
        },
      };
    },
  ],
  [
    'claiming in the redesigned look',
    async (openWallet, { brand, chain }) => {
      const { mint, products } = await brand('mainnet');
      const phone = await openWallet('android', { flips: looks.redesigned.flips });
      await openPassport(phone, await mint({ content: products.bag }));
      return {
        service: (await chain('mainnet')).front,
        request: 'eth_sendRawTransaction',
        walk: () => slideToClaim(phone),
        failure: failed,
        success: 'Congratulations!',
        retry: () => tap(phone, 'OK').then(() => slideToClaim(phone)),
      };
    },
  ],
  [
    'opening a shared link',
    async (openWallet, { services: { oneToMany } }) => {
      const phone = await openWallet('android');
      await skipTour(phone);
      return {
        service: oneToMany,
        walk: () => openLink(phone, oneToMany.link('mainnet')),
        failure: 'This NFT does not exist or is not reachable',
        success: 'Alba High',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'claiming from a shared link',
    async (openWallet, { services: { oneToMany } }) => {
      const phone = await openWallet('android');
      await openPassport(phone, { link: oneToMany.link('mainnet') });
      return {
        service: oneToMany,
        walk: () => slideToClaim(phone),
        failure: claimUnconfirmed,
        success: 'Congratulations!',
        retry: () => tap(phone, 'OK').then(() => slideToClaim(phone)),
      };
    },
  ],
  [
    'claiming from the brand’s own server',
    async (openWallet, { brand, services }) => {
      const { deferredClaim, mint, products } = await brand('mainnet');
      const phone = await openWallet('android');
      await openPassport(phone, await mint({ content: { ...products.bag, customAttributes: [deferredClaim] } }));
      return {
        service: services.issuer,
        request: '/:network/deferred/transfer',
        walk: () => slideToClaim(phone),
        failure: claimUnconfirmed,
        success: 'Congratulations!',
        retry: () => tap(phone, 'OK').then(() => slideToClaim(phone)),
      };
    },
  ],
  [
    'reading a transparency document',
    async (openWallet, { sample, services }) => {
      const phone = await openWallet('android');
      await openPassport(phone, await sample('mainnet', 'pictures'));
      return {
        service: services.media,
        request: '/:file',
        walk: () => tap(phone, 'Transparency'),
        failure: 'This could not be loaded',
        success: 'Made to be repaired',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'reading a transparency document for the redesigned passport',
    async (openWallet, { sample, services }) => {
      const certificate = await sample('mainnet', 'pictures');
      const phone = await openWallet('android', { flips: looks.redesigned.flips });
      const open = () => openRedesignedPassport(phone, certificate, 'mainnet');
      return {
        service: services.media,
        request: '/:file',
        walk: open,
        failure: 'Product passport', // it is complete but for this
        success: 'Transparency',
        retry: open,
      };
    },
  ],
  [
    'declaring an item missing',
    async (openWallet, sandbox) => {
      const { phone } = await openOwnBag(openWallet, sandbox);
      await keepToasts(phone);
      await chooseFromMenu(phone, 'Declare missing');
      const flip = () => phone.page.getByRole('switch').click();
      return {
        service: (await sandbox.chain('mainnet')).front,
        request: 'eth_sendRawTransaction',
        walk: flip,
        failure: failed,
        success: 'This item has been declared lost',
        retry: flip,
      };
    },
  ],
  [
    'reading a balance',
    async (openWallet, { chain }) => {
      const owner = newOwner();
      const mainnet = await chain('mainnet');
      await mainnet.answer('anvil_setBalance', [owner.address, toHex(parseEther('1.5'))]);
      const phone = await openWallet('android', { owner });
      return {
        service: mainnet.front,
        request: 'eth_getBalance',
        walk: () => openDeveloperTools(phone),
        failure: 'Try again',
        success: '1.5',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'creating a code to transfer a certificate',
    async (openWallet, sandbox) => {
      const { phone } = await openOwnBag(openWallet, sandbox);
      return {
        service: (await sandbox.chain('mainnet')).front,
        request: 'eth_sendRawTransaction',
        walk: () => chooseFromMenu(phone, 'Transfer'),
        failure: /The code could not be created|The code is not confirmed yet/,
        success: 'Send to the new owner',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'transferring a certificate to an address',
    async (openWallet, sandbox) => {
      const { phone } = await openOwnBag(openWallet, sandbox, { flips: looks.redesigned.flips });
      await startTransferToAddress(phone, otherWallet);
      await tap(phone, 'Next');
      const confirm = () => tap(phone, 'Confirm transfer');
      return {
        service: (await sandbox.chain('mainnet')).front,
        request: 'eth_sendRawTransaction',
        walk: confirm,
        failure: failed,
        success: 'You successfully transferred',
        retry: () => tap(phone, 'OK').then(confirm),
      };
    },
  ],
  [
    'giving a product back by a link',
    async (openWallet, sandbox) => {
      const { products } = await sandbox.brand('mainnet');
      const { phone } = await openOwnBag(openWallet, sandbox, { links: products.clubBag.externalContents });
      await keepToasts(phone);
      const tapLink = () => tap(phone, 'Give it back');
      const agree = () => tap(phone, 'Transfer');
      return {
        service: (await sandbox.chain('mainnet')).front,
        request: 'eth_sendRawTransaction',
        walk: () =>
          tapLink()
            .then(() => enterPin(phone))
            .then(agree),
        failure: failed,
        success: 'You have transferred a NFT',
        retry: () => tapLink().then(agree),
      };
    },
  ],
  ['reading the collection', readingAtStart(() => '/tab/brand-list', '1 Article')],
  ['reading a brand’s list', readingAtStart((brand) => `/tab/brand-product-list/${brand}`, 'Meridian 36')],
  [
    'reading the redesigned collection',
    readingAtStart(() => '/tab/brand-list', looks.redesigned.single, looks.redesigned.listFlips),
  ],
  [
    'reading a brand’s redesigned list',
    readingAtStart((brand) => `/tab/brand-product-list/${brand}`, 'Meridian 36', looks.redesigned.listFlips),
  ],
  ['reading the messages', readingMessages()],
  ['reading the messages in the redesigned list', readingMessages('newNotificationsPage')],
  [
    'reading a brand’s page',
    async (openWallet, { brand, services }) => {
      const { account } = await brand('mainnet');
      const phone = await openWallet('android');
      await see(phone, emptyCollection);
      return {
        service: services.indexing,
        request: '/identity/:issuer',
        walk: () => phone.follow(`/tab/brand-page/${account.address}`),
        failure: 'This brand could not be loaded',
        success: 'made by hand in a valley workshop',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'reading the brands’ directory',
    async (openWallet, { services }) => {
      const phone = await openWallet('android', { flips: ['brandsList'] });
      await see(phone, emptyCollection);
      return {
        service: services.api,
        walk: () => phone.follow('/tab/brands'),
        failure: 'The brands could not be loaded',
        success: 'Halden & Roe',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'reading a badge',
    async (openWallet, { services: { badges } }) => {
      const phone = await openWallet('android');
      await see(phone, emptyCollection);
      return {
        service: badges,
        walk: () => phone.follow(`/tab/brand-list/poap-detail/qr-hash/${badges.claimLink().hash}`),
        failure: 'Service unavailable!',
        success: 'Open day at the workshop',
        retry: () => tap(phone, 'Retry'),
      };
    },
  ],
  [
    'claiming a badge',
    async (openWallet, { services: { badges } }) => {
      const phone = await openWallet('android');
      await see(phone, emptyCollection);
      await phone.follow(`/tab/brand-list/poap-detail/qr-hash/${badges.claimLink().hash}`);
      await see(phone, 'Slide to claim the NFT');
      badges.queueTime = 0;
      return {
        service: badges,
        walk: () => slideToClaim(phone),
        failure: claimUnconfirmed,
        success: 'Congratulations!',
        retry: () => tap(phone, 'OK').then(() => slideToClaim(phone)),
      };
    },
  ],
  [
    'reading the badges',
    async (openWallet, { services: { badges } }) => {
      const owner = newOwner();
      const phone = await openWallet('android', { owner });
      await see(phone, emptyCollection);
      badges.give(owner.address);
      return {
        service: badges,
        walk: () => phone.follow('/tab/brand-list/poap-nft-list'),
        failure: 'Your badges could not be loaded',
        success: 'Open day at the workshop',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'opening the exchange',
    async (openWallet, { services }) => {
      const phone = await openWallet('android', { flips: ['exchange'] });
      await see(phone, emptyCollection);
      return {
        service: services.exchange,
        walk: () => phone.page.getByRole('tab', { name: 'Exchange' }).click(),
        failure: 'Your wallet is not connected to this page',
        success: 'Send coins',
        retry: () => tap(phone, 'Try again'),
      };
    },
  ],
  [
    'connecting an app',
    async (openWallet, { services }) => {
      const phone = await openWallet('android', { owner: newOwner() });
      await openLink(phone, (await dapps.version1(new URL(phone.page.url()).origin)).uri);
      await see(phone, 'It cannot move funds without your permission');
      await keepToasts(phone);
      return {
        service: services.bridge,
        walk: () => tap(phone, 'Connect'),
        failure: 'The website does not know yet that you have agreed',
        success: 'Your wallet is connected',
        retry: () => phone.page.clock.fastForward(30_000), // the wallet tries again by itself
      };
    },
  ],
  [
    'reading the price of gas for a connected app',
    async (openWallet, { chain }) => {
      const { phone, ask } = await connectShop(openWallet);
      (await chain('ethereum')).front.fail('eth_gasPrice', 500); // the last resort
      return {
        service: (await chain('polygon')).front,
        request: 'eth_gasPrice',
        walk: async () => ask(),
        failure: 'An error has occurred, please try again',
        success: 'Estimated fee',
        retry: () => tap(phone, 'Done').then(ask),
      };
    },
  ],
  [
    'estimating the gas for a connected app',
    async (openWallet, { chain }) => {
      const { phone, ask } = await connectShop(openWallet);
      return {
        service: (await chain('polygon')).front,
        request: 'eth_estimateGas',
        walk: async () => ask(),
        failure: 'An error has occurred, please try again',
        success: 'Estimated fee',
        retry: () => tap(phone, 'Done').then(ask),
      };
    },
  ],
  [
    'reading the price of a coin for a connected app',
    async (openWallet, { services }) => {
      const { phone, ask } = await connectShop(openWallet);
      return {
        service: services.prices,
        walk: async () => ask(),
        failure: 'Estimated fee', // the payment is shown without dollars
        success: '$0.10',
        retry: () => tap(phone, 'Refuse').then(ask),
      };
    },
  ],
  [
    'sending coins for a connected app',
    async (openWallet, { chain }) => {
      const { phone, ask } = await connectShop(openWallet);
      const send = () => tap(phone, 'Send');
      ask();
      await see(phone, 'Estimated fee');
      return {
        service: (await chain('polygon')).front,
        request: 'eth_sendRawTransaction',
        walk: send,
        failure: /An error has occurred, please try again|may have been sent/,
        success: 'has been broadcasted',
        retry: () => tap(phone, 'Done').then(ask).then(send),
      };
    },
  ],
  [
    'reading which apps are verified',
    async (openWallet, { services }) => {
      const phone = await openWallet('android');
      await see(phone, emptyCollection);
      const open = async () => {
        const dapp = await dapps.today(new URL(phone.page.url()).origin, { origin: 'https://harbour.localhost' });
        return openLink(phone, dapp.uri);
      };
      return {
        service: services.share,
        walk: open,
        failure: 'Session proposal', // the app may connect, without a mark
        success: 'Verified brand identity',
        retry: () => tap(phone, 'Reject').then(open),
      };
    },
  ],
  [
    'asking for a brand',
    async (openWallet, { services }) => {
      const phone = await openWallet('android', { flips: ['brandsList'] });
      await see(phone, emptyCollection);
      await phone.follow('/tab/brands');
      await tap(phone, 'Tell us!');
      await phone.page.getByRole('textbox', { name: 'Brand name' }).fill('Fern & Co');
      return {
        service: services.wallet,
        walk: () => tap(phone, 'Send'),
        failure: failed,
        success: 'We will notify you when Fern & Co uses Zerlin.',
        retry: () => tap(phone, 'OK').then(() => tap(phone, 'Send')),
      };
    },
  ],
];

const faults = [
  ['is silent', 'silent'],
  ['fails', 500],
  ['talks nonsense', 'no JSON'],
] as const;

describe.for(faults)('When its service %s', { timeout: 150_000 }, ([, fault]) => {
  journey.for(roads)('%s ends in a message, and works again later', async ([, start], { openWallet, sandbox }) => {
    let phone!: Phone;
    const openWithClock: OpenWallet = async (device, content) =>
      (phone = await openWallet(device, { ...content, hasClock: true }));
    const { service, request = '*', walk, failure, success, retry } = await start(openWithClock, sandbox);

    service.fail(request, fault);
    service.forget();
    await walk();
    const { clock } = phone.page;
    const told = typeof failure === 'string' || failure instanceof RegExp ? failure : failure[fault];
    // The page's clock is wound on, so that no test waits for a time limit, or for the app's own retries. Any sooner,
    // that would cut off the start.
    await expect.poll(() => service.asked(request === '*' ? undefined : request).length).toBeGreaterThan(0);
    await expect
      .poll(async () => {
        await clock.fastForward(fault === 'silent' ? 5000 : 500);
        return phone.page.getByText(told).filter({ visible: true }).count();
      })
      .toBeGreaterThan(0);
    await loaderGone(phone);
    expect(await countShown(phone, success)).toBe(0);

    const seeSuccess = (timeout?: number) =>
      expect.poll(() => countShown(phone, success), timeout ? { timeout } : {}).toBeGreaterThan(0);
    if (fault === 'silent') await clock.fastForward(30_000);
    service.heal();
    // Some pages also try again by themselves, which can take the button away.
    const tryAgain = () => Promise.any([retry(), seeSuccess()]);
    await tryAgain();

    // The SDK asks a second address when the first is silent. A retry that joins that request times out with it.
    const hasSucceeded = () =>
      seeSuccess(3000).then(
        () => true,
        () => false,
      );
    for (let retries = 2; fault === 'silent' && retries && !(await hasSucceeded()); retries--) {
      await clock.fastForward(30_000);
      await tryAgain();
    }
    await seeSuccess();
  });
});

/** The roads to what a brand has published and recorded, with what they show while the indexing API knows nothing. */
const shownMeanwhile = new Map<string, string | RegExp>([
  ['reading a passport', looks.legacy.mark],
  ['reading the redesigned history', looks.redesigned.mark],
  ['reading a brand’s page', 'This brand could not be loaded'],
]);

journey.for(roads.filter(([name]) => shownMeanwhile.has(name)))(
  'While the indexing API knows nothing, %s calls nothing genuine false, and works later without “Try again”',
  async ([name, start], { openWallet, sandbox }) => {
    let phone!: Phone;
    const { walk, success } = await start(async (...how) => (phone = await openWallet(...how)), sandbox);
    const { indexing } = sandbox.services;
    await indexing.stopAt(await sandbox.chain('mainnet'), 0n);

    await walk();
    await see(phone, shownMeanwhile.get(name)!);
    expect(await countShown(phone, 'Not verified')).toBe(0);

    indexing.catchUp();
    await phone.send('App', 'resume');
    await walk();
    await expect.poll(() => countShown(phone, success)).toBeGreaterThan(0);
  },
);
