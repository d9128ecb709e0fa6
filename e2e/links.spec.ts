/*
 * Drives the wallet end to end with links that come in from outside, from the tap or scan to the
 * page or message they end on. A test usually gets certificates from the sandbox, opens a wallet
 * on a simulated phone, delivers a link and then judges by the page's address, the visible texts,
 * the loader or the toast. The sandbox's services play the servers behind a link: they record what
 * they were asked, and can be made to fail, stall or recover in the middle of a test. Order
 * matters for that reason, as a service must be rigged, or its record cleared, before the link
 * that should meet it is opened. Accepted links are matched against the pattern from `passportOf`,
 * refused ones go through `expectRefusal`.
 */
import { deployment } from '@zerlin/deployment';
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { encryptWithPassphrase } from '../apps/wallet/src/app/core/helpers/passphrase-cipher.ts';
import { holdCode } from './chunks.ts';
import { newOwner, type Owner } from './device-content.ts';
import { journey, type OpenWallet } from './journey.ts';
import { lookNames, looks, type LookName } from './looks.ts';
import { openPassport, slideToClaim } from './passport.ts';
import {
  enterPin,
  goBack,
  loaderGone,
  openLink,
  openScanner,
  openSettings,
  pathOf,
  pressBackKey,
  see,
  tap,
  walletOn,
} from './wallet.ts';

/**
 * The two refusals are kept apart on purpose: this one is for content that can't be a link for the
 * wallet, the next for a link that could not be looked up and may work later.
 */
const notReadable = 'This is not an Zerlin QR Code';
const notChecked = 'This code could not be checked. Please check your connection and try again.';

const passportOf = ({ id, passphrase }: Certificate, network = 'mainnet', method = 'requestOwnership'): string =>
  `**/tab/brand-list/product-detail/${network}/${id}/${passphrase}/${method}`;

const mint = async (sandbox: Sandbox): Promise<Certificate> => (await sandbox.brand('mainnet')).mint();

/** A certificate with an `authRedirectTo` entry for each URL. A forged one has them only on its brand's server. */
async function mintRedirect(sandbox: Sandbox, urls: string[], { forged = false, ...options } = {}) {
  const { mint, products } = await sandbox.brand('mainnet');
  // The position in `urls` becomes `order`, so the first URL is the one marked 0. The test with
  // two redirects relies on this to tell which one wins.
  const externalContents = urls.map((url, order) => ({ type: 'authRedirectTo', title: 'On', url, order }));
  const redirecting = { ...products.bag, externalContents };
  // `content` and `served` are equal for a genuine certificate. For a forged one `content` lacks
  // the redirects that the server hands out, so the two disagree.
  return mint({ ...options, content: forged ? products.bag : redirecting, served: redirecting });
}

/** Expects this one toast, no loader, and the collection still open. */
async function expectRefusal(phone: Phone, message: string): Promise<void> {
  const { page } = phone;
  // Waiting for the text comes first, because the count below does not wait and would read 0 if it
  // ran before the toast appeared.
  await page.locator('ion-toast').getByText(message).waitFor();
  expect(await page.locator('ion-toast').count()).toBe(1);
  await loaderGone(phone);
  // Polled, since the address may still change for a moment after the loader has gone.
  await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
}

describe('A link opens the passport', () => {
  // Each row makes a link from a fresh certificate, and each must end on that certificate's own
  // passport. In the row for a brand's redirect the reply ends in a line break, so the link has to
  // be found despite surrounding white space. The last row lists two targets and expects the
  // first.
  journey.for<[string, (certificate: Certificate, sandbox: Sandbox) => string | Promise<string>]>([
    ['on a host that nobody knows', ({ id, passphrase }) => `https://brand.localhost/${id},${passphrase}`],
    [
      'with an encrypted passphrase, in the code on the wallet’s own web page',
      ({ id, passphrase }) =>
        `https://link.localhost/${id},enc:${encryptWithPassphrase(passphrase, deployment.passphraseSecret)}?s=`,
    ],
    ["by a brand's redirect", ({ link }, { services }) => services.redirects.linkTo(`${link}\n`)],
    ["by a partner's code", (certificate, { services }) => services['share/partnersLinks'].codeOf(certificate)],
    ['by a dispatcher', ({ link }, { services }) => services.dispatcher.linkTo(link)],
    [
      'by the first redirect in another certificate',
      async ({ link }, sandbox) => (await mintRedirect(sandbox, [link, (await mint(sandbox)).link])).link,
    ],
  ])('%s', async ([, linkTo], { openWallet, sandbox }) => {
    const certificate = await mint(sandbox);
    const phone = await openWallet('iphone');

    await openLink(phone, await linkTo(certificate, sandbox));

    await phone.page.waitForURL(passportOf(certificate));
  });

  journey('of a demo certificate', async ({ openWallet, sandbox }) => {
    const { deeplink } = (await sandbox.httpFetch('/sandbox/demo/certificate/demo')) as { deeplink: string };
    const phone = await openWallet('iphone');

    await openPassport(phone, { link: deeplink });
  });

  journey('after one read, and back leads to the collection', async ({ openWallet, sandbox }) => {
    const certificate = await mint(sandbox);
    const { contracts, issuer, 'share/partnersLinks': resolver } = sandbox.services;
    const phone = await openWallet('android');
    await walletOn(phone);
    // Drops the contract calls made while the wallet started, so that the check for no calls
    // further down covers the link alone. Without `walletOn` before it, late calls of the start
    // could still slip in.
    contracts.forget();

    await openLink(phone, `https://link.localhost/proof/${certificate.id},${certificate.passphrase}`);

    // The word before the id in the link, `proof`, comes back as the last segment of the address
    // in place of the default.
    await phone.page.waitForURL(passportOf(certificate, 'mainnet', 'proof'));
    await phone.page.getByText('Meridian 36').first().waitFor();
    // A second read of the same certificate would make this 2, so it fails if opening the page
    // repeats what checking the link has already fetched.
    expect(issuer.asked('certificate.read')).toHaveLength(1);
    expect([...contracts.asked(), ...resolver.asked()]).toEqual([]); // the SDK was not initialised again
    await phone.page.goBack();
    await phone.page.waitForURL(/\/tab\/brand-list\/?$/);
  });

  journey('which offers another try if the content can’t be read', async ({ openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand('mainnet');
    // `externalContents` is a number where a list belongs, so the certificate is found but what
    // its server delivers can't be used. The passport's address must still open, with a way to
    // retry.
    const certificate = await mint({ served: { ...products.watch, externalContents: 5 } });
    const phone = await openWallet('android');

    await openLink(phone, certificate.link);

    await phone.page.waitForURL(passportOf(certificate));
    await phone.page.getByRole('button', { name: 'Try again' }).waitFor();
  });

  journey('of a forged certificate itself, not the one that it redirects to', async ({ openWallet, sandbox }) => {
    // The target is a genuine certificate that would open on its own, so landing on the forged
    // one's address shows that the redirect was not followed.
    const forged = await mintRedirect(sandbox, [(await mint(sandbox)).link], { forged: true });
    const phone = await openWallet('android');

    await openLink(phone, forged.link);

    await phone.page.waitForURL(passportOf(forged));
  });
});

describe('A tapped notice', () => {
  const noticeOf = ({ id }: Certificate): string => `com.zerlin.wallet://item/${id}`;
  const seePassport = ({ page }: Phone, { id }: Certificate): Promise<void> =>
    page.waitForURL(`**/tab/brand-list/product-detail/mainnet/${id}/**`);

  journey.for(['android', 'iphone'] as const)(
    'opens its product on %s though the phone blocks the deep-link service',
    async (device, { openWallet, sandbox }) => {
      const [first, second] = [await mint(sandbox), await mint(sandbox)];
      // Starts on a plain image of the same origin instead of the app, which leaves time to
      // prepare the phone before the app's code runs for the first time.
      const phone = await openWallet(device, { path: '/assets/icon/favicon.svg' });
      phone.links.isServiceBlocked = true;

      // Must come before the `goto`, as this link is the one the app is started by. The second
      // notice then reaches the app while it is running, so both ways in are covered.
      phone.links.startBy(noticeOf(first));
      await phone.page.goto(new URL('/', phone.page.url()).href);
      await seePassport(phone, first);
      await phone.links.open(noticeOf(second));
      await seePassport(phone, second);
    },
  );

  journey.for(['android', 'iphone'] as const)(
    'opens its product on %s only once, also if the owner comes back later',
    async (device, { openWallet, sandbox }) => {
      const product = await mint(sandbox);
      const phone = await openWallet(device);
      await openLink(phone, noticeOf(product));
      await seePassport(phone, product);
      await loaderGone(phone);

      await openSettings(phone);
      await see(phone, 'Security');
      await phone.sleep(1);
      // Nothing visible marks a link that is not opened again, so the test gives a repeat time to
      // happen. If the notice were handled twice, the path would be a passport by then and no
      // longer the settings.
      await phone.page.waitForTimeout(1500);
      expect(pathOf(phone)).toBe('/tab/setting');
    },
  );
});

journey.for(lookNames)(
  'A slow link ends by a press of back or a newer link, but not by a while in the background (%s)',
  async (look, { openWallet, sandbox }) => {
    const [slow, quick] = [await mint(sandbox), await mint(sandbox)];
    const { redirects } = sandbox.services;
    const phone = await openWallet('android', { flips: looks[look].flips });
    await walletOn(phone);
    // Opens a link whose server does not reply until the returned function is called with a text
    // and a status. It returns once the request has arrived and the loader shows, so the caller
    // can act in the middle of the check.
    const openSlowly = async () => {
      // The helper runs three times in one test, and the wait for exactly one request below holds
      // only if the count starts at zero each time.
      redirects.forget();
      // The `!` is sound because a promise runs its executor at once, so `answer` is set before
      // anything can call it.
      let answer!: (reply: Response) => void;
      const reply = new Promise<Response>((resolve) => (answer = resolve));
      redirects.fail('*', () => reply);
      await openLink(phone, redirects.linkTo(slow.link));
      await expect.poll(() => redirects.asked()).toHaveLength(1);
      await phone.page.locator('app-loader .shown').waitFor();
      return (text: string, status = 200) => answer(new Response(text, { status }));
    };

    const answerFirst = await openSlowly();
    await pressBackKey(phone);
    // The server has still not replied here, so it is the back key that ends the loader and not an
    // answer.
    await phone.page.locator('app-loader .shown').waitFor({ state: 'detached', timeout: 3000 });
    expect(pathOf(phone)).toBe('/tab/brand-list');

    const answerSecond = await openSlowly();
    await openLink(phone, quick.link);
    await phone.page.waitForURL(passportOf(quick));
    // Both abandoned checks get a valid link now, long after they were given up. If either were
    // still listening, the page would move from the quick passport to the slow one during the wait
    // that follows.
    for (const answer of [answerFirst, answerSecond]) answer(slow.link);
    await phone.page.waitForTimeout(1500);
    expect(phone.page.url()).toContain(`/${quick.id}/`);

    const answerThird = await openSlowly();
    await phone.send('App', 'pause');
    // The order is the point: the service works again before the held request fails with 500, and
    // both happen while the app is paused. The passport after `resume` therefore needs a new
    // request, as the first one brought no link.
    redirects.heal();
    answerThird('', 500);
    await phone.page.waitForTimeout(500);
    await phone.send('App', 'resume');
    await phone.page.waitForURL(passportOf(slow));
  },
);

journey(
  'A link is checked again on return though the app went to the background before it knew what to do with links',
  async ({ openWallet, sandbox }) => {
    const certificate = await mint(sandbox);
    const { redirects } = sandbox.services;
    const phone = await openWallet('android', { path: '/assets/icon/favicon.svg' });
    // Holds back a piece of the app's code until `loadCode` is called, so the link is tapped and
    // the app paused before that code has arrived.
    const loadCode = await holdCode(phone, 'handleLink_poapLink');
    await phone.page.goto(new URL('/', phone.page.url()).href);
    await openLink(phone, redirects.linkTo(certificate.link));

    await phone.send('App', 'pause');
    redirects.fail('*', 500);
    loadCode();
    // Proves that the check took place in the background and met the failure. Healing the service
    // earlier could let this first request succeed, and then nothing would be left to check again
    // on return.
    await expect.poll(() => redirects.asked()).toHaveLength(1);
    await phone.page.waitForTimeout(500);
    redirects.heal();
    await phone.send('App', 'resume');
    await phone.page.waitForURL(passportOf(certificate));
  },
);

/** Each starts a newcomer's claim that does not end before the returned function is called. */
const slowClaims = {
  async 'certificate, legacy'(openWallet, sandbox) {
    const { phone, confirm } = await claimSlowly(openWallet, sandbox, 'legacy');
    const track = (await phone.page.locator('app-claim-swiper .track').boundingBox())!;
    // Measured anew on each poll, because the knob is still moving. The track stays put and is
    // measured once.
    const endOfKnob = async () => {
      const knob = (await phone.page.locator('app-claim-swiper .knob').boundingBox())!;
      return knob.x + knob.width;
    };
    // Waits until the knob rests 4 pixels short of the track's right end. With precision 0 the
    // difference must be below half a pixel: a track at 20 that is 300 wide expects 316, so 315.7
    // passes and 315 does not.
    await expect.poll(endOfKnob).toBeCloseTo(track.x + track.width - 4, 0);
    return { phone, confirm };
  },
  'certificate, redesigned': (openWallet, sandbox) => claimSlowly(openWallet, sandbox, 'redesigned'),
  // The badge waits in a queue instead of for a transaction. An infinite queue time keeps it there
  // until `confirm` sets the time to 0.
  async badge(openWallet, { services: { badges } }) {
    const phone = await openWallet('android');
    badges.queueTime = Infinity;
    await openLink(phone, badges.claimLink().link);
    await slideToClaim(phone);
    // One question about the queue shows that the claim was sent and the app is now waiting, which
    // is the state the caller needs.
    await expect.poll(() => badges.asked('/queue-message/:id').length).toBeGreaterThan(0);
    return { phone, confirm: () => void (badges.queueTime = 0) };
  },
} satisfies Record<string, (openWallet: OpenWallet, sandbox: Sandbox) => Promise<SlowClaim>>;

/**
 * What the test gets from each kind of claim. `confirm` lets the claim finish, and its result is
 * left open because some kinds have nothing to return. The caller awaits it in either case.
 */
interface SlowClaim {
  phone: Phone;
  confirm: () => unknown;
}

/**
 * Brings a certificate's claim to the point where its transaction is sent but not mined. The
 * returned `confirm` mines it.
 */
async function claimSlowly(openWallet: OpenWallet, sandbox: Sandbox, look: LookName): Promise<SlowClaim> {
  const { link } = await mint(sandbox);
  const chain = await sandbox.chain('mainnet');
  const phone = await openWallet('android', { flips: looks[look].flips });
  await openLink(phone, link);
  await looks[look].leaveTour(phone);
  // Has to precede the slide, or the transaction could be mined at once and the claim would be
  // over before any link arrives.
  await chain.mineEachTransaction(false);
  await slideToClaim(phone);
  // The app asks for a receipt once it has sent a transaction, so a first request means that the
  // claim is under way.
  await expect.poll(() => chain.front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);
  return { phone, confirm: () => chain.mine() };
}

// `Object.keys` yields plain strings, hence the cast. It names the exact kinds because `satisfies`
// checks the table without widening its keys.
journey.for(Object.keys(slowClaims) as (keyof typeof slowClaims)[])(
  'During a first claim links wait until its dialogs are closed, and then the last one opens (%s)',
  async (kind, { openWallet, sandbox }) => {
    const [earlier, last] = [await mint(sandbox), await mint(sandbox)];
    const { phone, confirm } = await slowClaims[kind](openWallet, sandbox);
    // Two links arrive while the claim is pending. Just the last is expected to open, so waiting
    // links must replace each other and not queue up.
    for (const { link } of [earlier, last]) await openLink(phone, link);
    await confirm();

    await see(phone, 'Congratulations!');
    // Checked at each dialog, since a link that opened too early would take the newcomer away
    // before a PIN is set.
    expect(phone.page.url()).not.toMatch(`/${last.id}/`);
    await tap(phone, 'Continue');
    await see(phone, 'Welcome to Zerlin Wallet!');
    expect(phone.page.url()).not.toMatch(`/${last.id}/`);
    // The new PIN 4711 is typed twice in one go, once to choose it and once to repeat it.
    await enterPin(phone, '47114711');
    await phone.page.waitForURL(passportOf(last));
    await loaderGone(phone);
    await expect.poll(() => phone.page.locator('ion-modal, ion-alert').count()).toBe(0);
  },
);

journey('The arrow of a link’s passport leads past that of an earlier link', async ({ openWallet, sandbox }) => {
  const [earlier, later] = [await mint(sandbox), await mint(sandbox)];
  const phone = await openWallet('iphone');
  for (const { id, link } of [earlier, later]) {
    await openLink(phone, link);
    // Waits for each passport before the next link is opened. Otherwise the earlier one might
    // never enter the history, and the arrow would have nothing to skip.
    await expect.poll(() => pathOf(phone)).toContain(`/${id}/`);
  }
  await openSettings(phone);
  await see(phone, 'Security');
  // Leaving for the settings and returning by the tab must bring back the later passport. The
  // arrow then has to lead to the collection in one step, not to the earlier passport.
  await phone.page.getByRole('tab', { name: 'NFT' }).click();
  await expect.poll(() => pathOf(phone)).toContain(`/${later.id}/`);

  await goBack(phone);
  await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
});

journey.for([
  ['android', 'legacy'],
  ['iphone', 'redesigned'],
] as const)(
  'A link that starts the app on %s without a network soon gives way to the collection (%s)',
  async ([device, look], { openWallet, sandbox }) => {
    const { link } = await mint(sandbox);
    // The link is handed over by the deep-link plugin as the one that launched the app, so no tap
    // is needed in this test.
    const referringParams = { '+clicked_branch_link': true, deeplink: link };
    const phone = await openWallet(device, {
      path: '/assets/icon/favicon.svg',
      flips: looks[look].listFlips,
      plugins: { BranchDeepLinks: { getLatestReferringParams: () => ({ referringParams }) } },
    });
    // Cuts off the sandbox's services but not the app's own files, so the app can still load and
    // has to cope without them.
    await phone.page.route('**/sandbox/**', (route) => route.abort('internetdisconnected'));
    // An init script runs before the page's own scripts, so the app sees itself offline from the
    // start. It takes effect on the next load and therefore stands before `goto`.
    await phone.page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }));
    await phone.page.goto(new URL('/', phone.page.url()).href);

    await phone.page.locator('app-loader .shown').waitFor();
    await phone.page.locator('ion-toast').getByText(notChecked).waitFor({ timeout: 8000 });
    await loaderGone(phone);
    await see(phone, 'Your collection');
  },
);

/**
 * Matches the words in both viewers, as list items in one and as buttons in the other, so a count
 * of 0 rules out either form.
 */
const words = ({ page }: Phone) => page.locator('app-backup-viewer1 li, app-backup-viewer2 .words button');

// Each row delivers the same link by another route, and `open` has one signature for all of them.
// Routes that don't need the scanner still start from it, which keeps the steps below the same for
// every row.
journey.for<[string, (phone: Phone, link: string, sandbox: Sandbox) => Promise<unknown>]>([
  ['tapped', openLink],
  ['hidden by a dispatcher', (phone, link, { services }) => openLink(phone, services.dispatcher.linkTo(link))],
  ['scanned', (phone, link) => phone.camera.hold(link)],
  ['read from a tag', (phone, link) => phone.tapTag(link)],
  ['typed as an address', (phone, link) => phone.follow(new URL(link).pathname)],
])(
  'A link that is %s shows the wallet’s words only once the PIN is typed anew: no open session will do, nor a face',
  async ([, open], { openWallet, sandbox }) => {
    // A phone that offers biometrics and accepts at once. If the app took a face for these links,
    // the words would appear without the PIN and the test would fail.
    const biometrics = {
      checkBiometry: () => ({ isAvailable: true, biometryType: 2, deviceIsSecure: true }),
      internalAuthenticate: () => undefined,
    };
    const start = { owner: newOwner('4711'), flips: ['scanFullScreen'], plugins: { BiometricAuthNative: biometrics } };
    const phone = await openWallet('android', { ...start, path: '/home-backup' });
    await see(phone, 'Backup your wallet');
    await phone.follow('/tab/brand-list');
    await openScanner(phone);
    // Remembered so that a refused link can be shown to leave the user exactly where they were.
    const page = pathOf(phone);

    await open(phone, 'https://brand.localhost/backup-sort', sandbox);
    await see(phone, 'This link opens your backup words');
    // `count` does not wait, which is fine here because the prompt is already visible. It shows
    // that the words are absent behind the prompt, not just covered by it.
    expect(await words(phone).count()).toBe(0);
    await pressBackKey(phone);
    await phone.page.locator('app-auth').waitFor({ state: 'detached' });
    await loaderGone(phone);
    expect(pathOf(phone)).toBe(page);

    await open(phone, 'https://brand.localhost/backup-words?order=1', sandbox);
    await see(phone, 'This link opens your backup words');
    await enterPin(phone);
    // The twelfth word with its number stands for the whole list being shown after the PIN.
    await see(phone, /^#12 /);
    await tap(phone, 'My list is properly saved');
    await see(phone, 'please select seed words in the correct order');
  },
);

describe('A partner’s link that needs the PIN', () => {
  // The link carries the address of the wallet's own owner, so each test builds it from the owner
  // that it gave to the phone.
  const linkFor = ({ address }: Owner): string => `https://brand.localhost/export-mnemonic?jwt=1&address=${address}`;
  const asksForPin = ({ page }: Phone): Promise<void> => page.getByRole('dialog', { name: 'Pin Code' }).waitFor();

  journey('can be refused, and opens after the PIN though it was tapped twice', async ({ openWallet }) => {
    const owner = newOwner('4711');
    const phone = await openWallet('android', { owner });
    await openSettings(phone);
    await see(phone, 'Change pin code');
    await openLink(phone, linkFor(owner));
    await asksForPin(phone);
    await pressBackKey(phone);
    await phone.page.locator('app-auth').waitFor({ state: 'detached' });
    await loaderGone(phone);
    await expect.poll(() => pathOf(phone)).toBe('/tab/setting');

    await openLink(phone, linkFor(owner));
    await asksForPin(phone);
    // Tapped again while the PIN dialog is open. A single `enterPin` follows, so a second dialog
    // for the second tap would stay in the way of the page expected next.
    await openLink(phone, linkFor(owner));
    await enterPin(phone);
    await see(phone, 'This action will connect your Zerlin Wallet');
    await loaderGone(phone);
    await pressBackKey(phone);
    await expect.poll(() => pathOf(phone)).toBe('/tab/brand-list');
  });

  journey('waits until the user has changed the PIN', async ({ openWallet }) => {
    const owner = newOwner('4711');
    const phone = await openWallet('iphone', { owner });
    await openSettings(phone);
    await tap(phone, 'Change pin code');
    await asksForPin(phone);

    await openLink(phone, linkFor(owner));
    // This PIN belongs to the change that is already open, not to the link. The status text after
    // it confirms that the dialog has moved on to asking for the new one.
    await enterPin(phone);
    await phone.page.getByRole('status').filter({ hasText: 'Change pin code' }).waitFor();
    await enterPin(phone, '08150815');

    await see(phone, 'This action will connect your Zerlin Wallet');
    // 0815 was typed twice, as choice and repetition, and is stored once. This shows that the link
    // did not break off the change it had to wait for.
    expect(phone.memory.secrets.get('ZerlinKeyStore_pinCode')).toBe('0815');
  });
});

describe('A link is refused with one message', () => {
  // The stream makes another 65,536 bytes whenever the reader wants more and never closes. It is a
  // function because a response body can be read just once, so each request needs a new one.
  const endless = () => new Response(new ReadableStream({ pull: (stream) => stream.enqueue(new Uint8Array(65_536)) }));

  // Each row must end in the same message, whether the text fails by itself or after a server was
  // asked. The huge id is all digits but becomes `Infinity` as a number, so a check for digits
  // alone would let it pass.
  journey.for<[string, (sandbox: Sandbox) => string | Promise<string>]>([
    ['if it is any text', () => 'Best before June'],
    ['if it is a script', () => 'javascript:document.body.remove()'],
    ['if it only resembles a link to a page', () => 'https://restaurant.localhost/table/5'],
    ['if the app has no such page', () => 'https://brand.localhost/setting/xyz'],
    ['if its id is no number', () => 'https://mainnet.localhost/watch,sesame'],
    ['if its id is huge', () => `https://mainnet.localhost/${'9'.repeat(400)},sesame`],
    ['if its passphrase does not decrypt', () => 'https://mainnet.localhost/12,enc:U2FsdGVk'],
    ['if its server answers with a page', ({ services }) => services.redirects.linkTo('<h1>Welcome</h1>')],
    ['if a dispatcher answers with a script', ({ services }) => services.dispatcher.linkTo('javascript:alert(1)')],
    ['if a dispatcher answers with nothing', ({ services }) => services.dispatcher.linkTo('')],
    ['if a dispatcher leads back to it', ({ services }) => services.dispatcher.linkTo()],
    [
      'if its certificate redirects to itself',
      async (sandbox) => {
        // Id and passphrase are fixed in advance, because the certificate must contain its own
        // link before it exists.
        const options = { forged: false, id: 4242, passphrase: 'circle' };
        return (await mintRedirect(sandbox, ['https://mainnet.localhost/4242,circle'], options)).link;
      },
    ],
  ])('%s', async ([, linkIn], { openWallet, sandbox }) => {
    const phone = await openWallet('android');

    await openLink(phone, await linkIn(sandbox));

    await expectRefusal(phone, notReadable);
  });

  journey("if its server's reply has no end, without downloading it", async ({ openWallet, sandbox }) => {
    const { redirects } = sandbox.services;
    redirects.fail('*', endless);
    const phone = await openWallet('android');
    let received = 0;
    // Counts bytes as the browser receives them, through a DevTools session. It is set up before
    // the link is opened so that no part of the reply is missed.
    const devTools = await phone.page.context().newCDPSession(phone.page);
    await devTools.send('Network.enable');
    devTools.on('Network.dataReceived', ({ dataLength }) => (received += dataLength));

    await openLink(phone, redirects.linkTo(''));

    await expectRefusal(phone, notReadable);
    // About 760 pieces of the stream fit under this limit. The message alone would not show that
    // the download was stopped, as it could appear while data keeps flowing.
    expect(received).toBeLessThan(50_000_000);
  });

  journey.for<[string, (certificate: Certificate, sandbox: Sandbox) => string]>([
    ['a certificate link', ({ link }) => link],
    ['a redirect link', ({ link }, { services }) => services.redirects.linkTo(link)],
    ['a dispatcher link', ({ link }, { services }) => services.dispatcher.linkTo(link)],
  ])('about the connection if it is %s and the phone is offline', async ([, linkTo], { openWallet, sandbox }) => {
    const certificate = await mint(sandbox);
    const link = linkTo(certificate, sandbox);
    const phone = await openWallet('android');
    // Lets the wallet finish its start before the connection is cut, so the message can't stem
    // from a failed start.
    await walletOn(phone);
    await phone.page.route('**/sandbox/**', (route) => route.abort('internetdisconnected'));

    await openLink(phone, link);
    await expectRefusal(phone, notChecked);

    // The same link must work once the connection is back, so a failed check may not be remembered
    // as a verdict on the link.
    await phone.page.unrouteAll();
    await openLink(phone, link);
    await phone.page.waitForURL(passportOf(certificate));
  });
});

journey(
  'The page of samples opens each in the wallet, plays its brand, and replaces it',
  async ({ openWallet, sandbox }) => {
    const { page } = await openWallet('browser', { path: '/sandbox/samples/' });
    const bag = page.locator('#pictures');
    const certificate = await sandbox.sample('mainnet', 'pictures');

    // The wait for the new tab is started before the click. The other way round the tab could open
    // before anyone listens, and the test would hang.
    const [wallet] = await Promise.all([page.context().waitForEvent('page'), bag.getByRole('link').click()]);
    await wallet.waitForURL(passportOf(certificate));
    await wallet.getByText('Corso').first().waitFor();

    const { address, privateKey } = (await sandbox.brand('mainnet')).account;
    const chain = await sandbox.chain('mainnet');
    // Moves the sample from the brand's account to another address, 20 bytes of `44`, so that it
    // counts as claimed without going through the wallet.
    await chain.send(privateKey, 'smartAsset', 'transferFrom', [address, `0x${'44'.repeat(20)}`, certificate.id]);
    // Sent by hand, as a change on the chain does not by itself raise an event in this page.
    await page.evaluate(() => dispatchEvent(new Event('focus')));
    await bag.getByRole('button', { name: 'Send a message' }).click();
    await bag.getByText('Sent:').waitFor();
    await bag.getByRole('button', { name: 'Add an event' }).click();
    await bag.getByText('Added:').waitFor();
    // The log holds the token's id as a `BigInt`, so the certificate's id is converted before the
    // strict comparison. `at(-1)` takes the latest entry.
    expect((await chain.logs('message', 'MessageSent')).at(-1)!.args['_tokenId']).toBe(BigInt(certificate.id));
    expect((await chain.logs('eventZerlin', 'EventCreated')).at(-1)!.args['_tokenId']).toBe(BigInt(certificate.id));
    await bag.getByRole('button', { name: 'Make a new one' }).click();

    // The note goes away once the new sample has taken the old one's place, so the id is read
    // after that and must differ.
    await bag.getByText('Claimed.').waitFor({ state: 'detached' });
    const { id } = await sandbox.sample('mainnet', 'pictures');
    expect(id).not.toBe(certificate.id);
    expect(await bag.getByRole('link').getAttribute('href')).toContain(`/${id}/`);
  },
);
