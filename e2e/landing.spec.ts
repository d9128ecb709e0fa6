/*
 * Opens certificate links in the web edition, as visitors without the app would, and checks that
 * the passport appears and leads on to the app, the stores, the brand or a claim for another
 * wallet. Many tests first open an icon on the same origin, where no wallet code runs, and set up
 * held, cut off or altered downloads there before they go to the certificate. What the sandbox has
 * been asked then shows whether the page requested a link, reported its steps or sent a
 * transaction, and how often. Tests that wind the clock have to open the phone with `hasClock`.
 */
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import type { Page, Route } from 'playwright-core';
import { generatePrivateKey, privateKeyToAddress } from 'viem/accounts';
import { describe, expect } from 'vitest';
import { analyticsCode, cutOffCode } from './chunks.ts';
import { journey, type OpenWallet } from './journey.ts';
import { lookNames, looks, type LookName } from './looks.ts';
import { openPassport } from './passport.ts';
import { readCode } from './read-code.ts';
import { keepToasts, loaderGone, see, tap } from './wallet.ts';

const host = 'mainnet.localhost';

/** Changes the name of the edition in the code that the page receives from now on. */
const becomeMakersEdition = (page: Page): Promise<unknown> =>
  page.route('**/*.js', async (route) => {
    // `route.fetch` runs outside the page, where a name under `localhost` need not resolve as it
    // does in the browser. The numeric address reaches the same server.
    const url = route.request().url().replace(host, '127.0.0.1');
    const response = await route.fetch({ url });
    // The given body replaces that of the response, while status and headers stay as the server
    // sent them.
    await route.fulfill({ response, body: (await response.text()).replaceAll('NorelleWallet', 'zerlin') });
  });

/** What index.web.html draws while the code is being downloaded, and what the passport has there later. */
const placesInPicture: Record<LookName, Record<string, string>> = {
  legacy: {
    '.photo': 'lib-media-viewer',
    '.squares i': 'lib-thumbnails lib-picture',
    '.name': 'lib-product-heading h1',
    '.button': 'footer ion-button',
  },
  redesigned: {
    '.photo': 'app-media-carousel .media',
    '.name': 'app-product-detail-new h1',
    '.button': 'footer ion-button',
  },
};

/** How far apart the left edges and the middles of two elements are, or 0 if neither is shown. */
const distanceBetween = (page: Page, ...selectors: [string, string]): Promise<number> =>
  page.evaluate((selectors) => {
    // A selector that finds nothing gives undefined, which the lines below treat like an element
    // without width.
    const [a, b] = selectors.map((selector) => document.querySelector(selector)?.getBoundingClientRect());
    if (!a?.width && !b?.width) return 0;
    // With left edges at 20 and 23 and middles at 120 and 124, the result is the root of 9 + 16,
    // so 5. If just one of the two is shown, Infinity fails any limit.
    return a?.width && b?.width ? Math.hypot(a.x - b.x, a.y + a.height / 2 - b.y - b.height / 2) : Infinity;
  }, selectors);

/** The visitor looks at another page for so many milliseconds. */
async function goToBackground(page: Page, time: number): Promise<void> {
  const setHidden = (value: boolean) =>
    page.evaluate((value) => {
      // Has to be configurable, because the second call defines the same property again.
      Object.defineProperty(document, 'hidden', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, value);
  await setHidden(true);
  // The page's timers and its clock move on while it believes itself hidden.
  await page.clock.fastForward(time);
  await setHidden(false);
}

/** What analytics has learned of the way to the app. */
const stepsToApp = ({ services }: Sandbox): string[] =>
  services.analytics.events.map((event) => event.event_type).filter((name) => name.startsWith('deeplinkFront'));
/**
 * Compared as a whole list, so a step that is missing, reported twice or out of order fails the
 * test.
 */
const allSteps = ['deeplinkFront_Start', 'deeplinkFront_ctaButton_Click', 'deeplinkFront_ctaButton_End'];

const inTheApp = ({ page }: Phone): Promise<void> => page.getByRole('heading', { name: 'In the app' }).waitFor();

describe('On a phone without the app, a certificate link', () => {
  journey.for(lookNames)('shows the %s passport, and leads to it in the app', async (look, { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host, path: `/${id},${passphrase}`, flips: looks[look].flips });
    await see(phone, 'Meridian 36');
    // Read before the tap, which leaves this page.
    const address = phone.page.url();
    const { share } = sandbox.services;
    await expect.poll(() => share.asked('/deeplink/:kind').length).toBe(1); // before the tap
    await loaderGone(phone);

    await tap(phone, 'Get ownership');
    await inTheApp(phone);

    // The list must match in length too, so the tap has used the link requested earlier and not
    // asked for a second one.
    expect(share.asked('/deeplink/:kind')).toMatchObject([
      { params: { kind: 'passport' }, body: { zerlinLink: address } },
    ]);
    expect(stepsToApp(sandbox)).toEqual(allSteps);
  });

  journey('tells analytics of the way to the app, though its code never came', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    // An icon on the same origin runs no wallet code, which leaves time to prepare the cut before
    // the passport is loaded.
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg' });
    const code = await cutOffCode(phone, analyticsCode);
    await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);

    await tap(phone, 'Get ownership');
    await inTheApp(phone);
    await expect.poll(() => stepsToApp(sandbox)).toEqual(allSteps);
    // Proves that the page did ask for the analytics code and did not get it. Otherwise the events
    // above would say nothing about the fallback.
    expect(code.failures).toBe(1);
  });

  journey.for(lookNames)(
    'shows the shape of the %s passport before any code',
    async (look, { openWallet, sandbox }) => {
      const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
      const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg', flips: looks[look].flips });
      const { page } = phone;
      // The executor of a promise runs at once, so the function is set before its first use, which
      // TypeScript cannot see.
      let sendCode!: () => void;
      const isSent = new Promise<void>((resolve) => (sendCode = resolve));
      await page.route('**/*.js', (route) => isSent.then(() => route.continue()));
      let sendTexts!: () => void;
      const areTextsSent = new Promise<void>((resolve) => (sendTexts = resolve));
      await page.route('**/i18n/*.json', (route) => areTextsSent.then(() => route.continue()));
      // The load event cannot come while the scripts are held back, so waiting for more than the
      // commit would block the test.
      await page.goto(new URL(`/${id},${passphrase}`, page.url()).href, { waitUntil: 'commit' });
      const picture = page.locator('#first-picture');
      await picture.waitFor();
      expect((await picture.textContent())?.trim()).toBe('');

      sendCode();
      await expect.poll(() => sandbox.services.share.asked('/deeplink/:kind').length).toBe(1); // it has been read
      expect(await page.locator('h1').count(), 'A passport that shows the keys of its texts').toBe(0);

      sendTexts();
      await see(phone, 'Meridian 36');
      await loaderGone(phone);
      await picture.waitFor({ state: 'hidden' });
      // Brings the finished picture back beside the real passport, so that both can be measured in
      // the same layout.
      await picture.evaluate((picture) => picture.removeAttribute('hidden'));
      for (const [width, height] of [
        [390, 844],
        [320, 568],
        [844, 390],
        [1440, 900],
      ] as const) {
        await page.setViewportSize({ width, height });
        for (const [drawn, real] of Object.entries(placesInPicture[look])) {
          const apart = () => distanceBetween(page, `#first-picture ${drawn}`, `app-product-detail ${real}`);
          // Polled because the layout may need a moment after the resize. Places that neither side
          // shows at this size count as 0 apart.
          await expect.poll(apart, { message: `${drawn} at ${width}×${height}` }).toBeLessThan(8);
        }
      }
    },
  );

  journey('says that the connection is slow, whatever has not arrived', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    // The language is German, so the notice must come in German even in the stage where the file
    // of texts is held back.
    const start = { host, path: '/assets/icon/favicon.svg', language: 'de-AT', hasClock: true };
    const { page } = await openWallet('browser', start);
    const notice = page.getByRole('status').getByText('Ihre Verbindung ist langsam.');

    // Each stage holds back one kind of download, and the number says how long the visitor is away
    // meanwhile. The code is late in the first, the texts in the second, the data in the third.
    const stages = [
      ['**/*.js', 60_000],
      ['**/i18n/*.json', 0],
      ['**/sandbox/**', 0],
    ] as const;
    for (const [late, away] of stages) {
      let send!: () => void;
      const isSent = new Promise<void>((resolve) => (send = resolve));
      await page.route(late, (route) => isSent.then(() => route.continue()));
      await page.goto(new URL(`/${id},${passphrase}`, page.url()).href, { waitUntil: 'commit' });
      await page.locator('#first-picture').waitFor();
      await goToBackground(page, away);
      // In the first stage 67 seconds have passed by now, but only 7 of them in view, so there
      // must be no notice yet. Three more make it 10 seconds in view, and it must appear. Time in
      // the background does not count.
      await page.clock.fastForward(7000);
      expect(await notice.count()).toBe(0);
      await page.clock.fastForward(3000);
      await notice.waitFor();

      send();
      await page.getByRole('heading', { name: 'Meridian 36' }).waitFor();
      await notice.waitFor({ state: 'hidden' });
      // Ends this stage's route, so that the next one holds back only its own kind of download.
      await page.unrouteAll();
    }
  });

  journey('never promises a passport that does not come', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    sandbox.services.share.fail('/deeplink/:kind', 500);
    const { page } = await openWallet('browser', { host, path: '/auth/1' }); // a page of the app
    const picture = page.locator('#first-picture');
    await picture.waitFor({ state: 'hidden' });
    expect(new URL(page.url()).pathname).toBe('/');

    const link = new URL(`/${id},${passphrase}`, page.url()).href;
    await page.addInitScript(() => Object.defineProperty(navigator, 'languages', { value: [] })); // it names none
    await page.goto('about:blank'); // the page before may still be loading code
    // Just the first script fails. The page has to recover from that without any help from the
    // visitor.
    await page.route('**/*.js', (route) => route.abort(), { times: 1 });
    await page.goto(link);
    await page.getByRole('heading', { name: 'Meridian 36' }).waitFor();

    // Now no script arrives at all, so the page must give up with a message and take the empty
    // picture away.
    await page.route('**/*.js', (route) => route.abort());
    await page.goto(link);
    await page.getByRole('alert').getByText('The page could not be loaded.').waitFor();
    expect(await picture.isVisible()).toBe(false);
    // The routes must go before the tap, or the new attempt would fail like the last.
    await page.unrouteAll();
    await page.getByRole('button', { name: 'Try again' }).click();
    await page.getByRole('heading', { name: 'Meridian 36' }).waitFor();
  });

  journey('can be left while it loads, also for a slow page', async ({ openWallet }) => {
    const { page } = await openWallet('browser', { host, path: '/assets/icon/favicon.svg' });
    // Keeps the request for the next page open, unanswered, until the test fulfils it. Meanwhile
    // the old page is still there and could act.
    const next = new Promise<Route>((resolve) => void page.route('**/next', resolve));
    await page.route('**/*.js', (route) => route.abort());
    // Other browsers than Chromium end the downloads when the visitor leaves, WebKit even a moment before.
    const leave = () => addEventListener('error', () => setTimeout(() => (location.href = '/next'), 50), true);
    await page.addInitScript(leave);
    const visits: string[] = [];
    page.on('request', (request) => request.isNavigationRequest() && visits.push(new URL(request.url()).pathname));

    await page.goto(new URL('/12,sesame', page.url()).href, { waitUntil: 'commit' });
    const slowAnswer = await next;
    // Gives the old page up to two seconds to start a reload of its own. That no request comes is
    // the good case, so the timeout is swallowed.
    await page.waitForEvent('request', { timeout: 2000 }).catch(() => undefined);
    await slowAnswer.fulfill({ contentType: 'text/html', body: 'The next page' });

    await page.getByText('The next page').waitFor();
    // A reload would show as a further visit, and could have cancelled the way to the next page.
    expect(visits).toEqual(['/12,sesame', '/next']);
  });

  journey.for([
    ['a browser that blocks all cookies', true],
    ['the viewer of an app that has no storage', false],
  ] as const)('works in %s', async ([, throws], { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg' });
    // The function is sent to the page as text and cannot see the test's variables, so the flag
    // travels as an argument.
    await phone.page.addInitScript((throws) => {
      const get = (): null => {
        if (throws) throw new DOMException('Access is denied for this document.', 'SecurityError');
        return null;
      };
      for (const name of ['localStorage', 'sessionStorage']) {
        Object.defineProperty(window, name, { get, configurable: true }); // as in Chromium
      }
    }, throws);
    await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);

    await tap(phone, 'History');
    await see(phone, 'no history yet');
    await tap(phone, 'Close');
    await tap(phone, 'Get ownership');
    await inTheApp(phone);
    expect(phone.errors).toEqual([]);
  });

  // Each row has a passphrase and what follows it in the address. In the first, "/12,sesame。请查看"
  // must open with "sesame" alone. In the third, "%of" is no escape and "%EB" is no complete UTF-8
  // character, so plain decoding would throw. In the last, "100%25" becomes "100%", which must not
  // be decoded a second time.
  journey.for([
    ['before other words', 'sesame', '。请查看'],
    ['at the end of a sentence', 'sesame', '.'],
    ['with a "%" that escapes nothing', '50%off', '?utm_campaign=20%off&for=No%EBl#100%'],
    ['with letters, spaces and signs', 'été + cœur.b=24', '?utm_campaign=100%25'],
  ])('%s opens the product here and in the app', async ([, passphrase, rest], { openWallet, sandbox }) => {
    const { id } = await (await sandbox.brand('mainnet')).mint({ passphrase });
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg' });
    const { page } = phone;
    const path = `/${id},${passphrase}${rest}`;
    await page.goto(new URL(page.url()).origin + path);
    await see(phone, 'Meridian 36');
    // The wallet may have rewritten the address by now, and that form has to open the product as
    // well.
    await page.reload();
    await see(phone, 'Meridian 36');
    await loaderGone(phone);
    await tap(phone, 'Get ownership');
    await inTheApp(phone);

    // The page has been loaded twice, so the last request is the one that belongs to the current
    // visit.
    const { zerlinLink } = sandbox.services.share.asked('/deeplink/:kind').at(-1)!.body as { zerlinLink: string };
    const { href } = new URL(path, `https://${host}`); // escaped, as phones hand it over
    // The app has to understand both forms: the link as a phone passes it on, and the one that the
    // web page handed to the sharing service.
    for (const link of [href, zerlinLink]) {
      await openPassport(await openWallet('android'), { link });
    }
  });

  journey('that was cut off within an escape says that there is no such product', async ({ openWallet }) => {
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg' });
    // An escaped comma is "%2C", so "%2" is what remains when a link breaks off in the middle of
    // it. Joined as text to keep it unchanged.
    await phone.page.goto(`${new URL(phone.page.url()).origin}/12%2`);
    await see(phone, 'This NFT does not exist');
  });

  journey('leads to the brand, where that hands the product over', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await sandbox.sample('mainnet', 'fallbackClaim');
    const phone = await openWallet('safari', { host, path: `/${id},${passphrase}` });
    // Set on the context, because a route on the visitor's page would not cover the new page that
    // the brand opens in.
    await phone.page.context().route('https://brand.localhost/**', (route) => route.fulfill({ body: 'The brand' }));

    // Has to listen before the tap, or the new page could open unnoticed.
    const opening = phone.page.context().waitForEvent('page');
    await tap(phone, 'Claim it on our website');
    const brand = await opening;
    await brand.getByText('The brand').waitFor();
    expect(brand.url()).toBe('https://brand.localhost/claim');
    // The passport's address contains the passphrase, so the brand must not receive it as the
    // referrer.
    expect(await brand.evaluate(() => document.referrer + String(opener))).not.toContain(passphrase);
  });

  journey('opens no page of its own for a link without a scheme', async ({ openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand('mainnet');
    // Without a scheme a browser takes this for a path on the wallet's own origin, and would open
    // the wallet again instead of the brand's site.
    const externalContents = [{ type: 'website', title: 'Leather care', url: 'brand.localhost/care' }];
    const { id, passphrase } = await mint({ content: { ...products.bag, externalContents } });
    const phone = await openWallet('browser', { host, path: `/${id},${passphrase}` });

    await tap(phone, 'Leather care');

    await see(phone, 'Oh noo');
    expect(phone.page.context().pages()).toHaveLength(1);
  });

  journey.for([
    ['silent', 'Please check your connection'],
    [500, 'An error occured'],
    ['no JSON', 'An error occured'],
  ] as const)(
    'says so when the way to the app is closed (%s), and finds it later',
    async ([fault, message], { openWallet, sandbox }) => {
      const { share } = sandbox.services;
      share.fail('/deeplink/:kind', fault);
      const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
      const phone = await openWallet('browser', { host, path: `/${id},${passphrase}`, hasClock: true });
      await see(phone, 'Meridian 36');
      await loaderGone(phone);
      await keepToasts(phone);

      await tap(phone, 'Get ownership');
      // Silence brings no error by itself. Only when the time runs out can the wallet blame the
      // connection, whereas the other two faults answer at once.
      if (fault === 'silent') await phone.page.clock.fastForward(10_000);
      await see(phone, message);
      await loaderGone(phone);

      // The failure must not be remembered for good: half a minute later the same button has to
      // lead to the app.
      share.heal();
      await phone.page.clock.fastForward(30_000);
      await tap(phone, 'Get ownership');
      await inTheApp(phone);
    },
  );
});

journey.for(lookNames)('A tap on an iPhone opens the %s passport in the app', async (look, { openWallet, sandbox }) => {
  const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
  const phone = await openWallet('safari', { host, path: '/assets/icon/favicon.svg', flips: looks[look].flips });
  // Set up before the page is loaded, as the answer could otherwise arrive before anybody waits
  // for it.
  const link = phone.page.waitForResponse('**/deeplink/passport');
  await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);
  // The headers alone are not enough. The tap needs the link, which is in the body.
  await (await link).finished();
  await loaderGone(phone);

  await tap(phone, 'Get ownership');
  // The passport's address stands escaped within the link to the app: for product 12 with "sesame"
  // it contains "%2F12%2Csesame".
  await expect.poll(() => phone.openedInApp).toEqual([expect.stringContaining(`%2F${id}%2C${passphrase}`)]);
  await expect.poll(() => stepsToApp(sandbox)).toEqual(allSteps);
});

describe('On a wide screen, a certificate link', () => {
  journey.for(lookNames)('shows the %s passport beside a code for a phone', async (look, { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('desktop', { host, path: `/${id},${passphrase}`, flips: looks[look].flips });
    const { page } = phone;
    await page.getByRole('heading', { name: 'Meridian 36' }).waitFor();
    await see(phone, looks[look].mark);

    const panel = page.locator('app-landing-detail');
    await panel.getByRole('heading', { name: 'Scan to get ownership' }).waitFor();
    await expect
      .poll(() => readCode(panel))
      .toBe(`http://${host}:${new URL(page.url()).port}/${id},${passphrase}?ionic%3Aanimated=false&s=`);

    // Tests both sides of the limit: at 1025 pixels the panel shows and the button is gone, at
    // 1024 it is the other way round. There is never a width with both or neither.
    await page.setViewportSize({ width: 1025, height: 700 });
    expect(await panel.getByText('Scan to get ownership').isVisible()).toBe(true);
    expect(await page.getByRole('button', { name: 'Get ownership' }).count()).toBe(0);
    await page.setViewportSize({ width: 1024, height: 700 });
    await page.getByRole('button', { name: 'Get ownership' }).waitFor();
    expect(await panel.getByText('Scan to get ownership').count()).toBe(0);
  });

  journey('still leads to the app when the panel does not load', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('desktop', { host, path: '/assets/icon/favicon.svg' });
    // The panel would take the place of the button on this screen. Since it cannot load, the
    // button has to remain as a way to the app.
    await cutOffCode(phone, 'apple_store_button');
    await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);
    await see(phone, 'Meridian 36');
    await loaderGone(phone);
    await tap(phone, 'Get ownership');
    await inTheApp(phone);
  });

  journey('that proves the ownership shows the verdict, and promises no claim', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('desktop', { host, path: `/proof/${id},${passphrase}` });
    await see(phone, 'This proof is not valid');
    await see(phone, 'Download Zerlin Wallet');
    expect(await phone.page.getByText('Scan to get ownership').count()).toBe(0);

    // Cuts off a further part of the code and loads again: the verdict must not depend on it.
    await cutOffCode(phone, 'CertificateInfos.created');
    await phone.page.reload();
    await see(phone, 'This proof is not valid');
  });

  journey.for([
    ['App Store', 'https://app-store.localhost/'],
    ['Google Play', 'https://play-store.localhost/'],
  ])('leads to %s in the maker’s own edition', async ([name, address], { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const { page } = await openWallet('desktop', { host, path: '/assets/icon/favicon.svg' });
    // Must come before the passport is opened, since scripts that have already been received keep
    // the old name.
    await becomeMakersEdition(page);
    await page.route(`${address}**`, (route) => route.fulfill({ body: 'The store' }));
    await page.goto(new URL(`/${id},${passphrase}`, page.url()).href);

    await page.getByRole('button', { name }).click();
    await page.getByText('The store').waitFor();
    expect(page.url()).toContain(address);
  });
});

describe('A visitor with another wallet', () => {
  // A new key for each run, so the address owns nothing before the claims.
  const address = privateKeyToAddress(generatePrivateKey());

  const openClaimForm = (openWallet: OpenWallet, { id, passphrase }: Certificate): Promise<Phone> =>
    openWallet('desktop', {
      host: 'polygon.localhost',
      path: `/${id},${passphrase}`,
      flips: ['landingClaimWithAddress'],
      hasClock: true,
    });

  journey('claims the certificate for its address', async ({ openWallet, sandbox }) => {
    const polygon = await sandbox.chain('polygon');
    polygon.fundingTime = 0;
    const { declareStolen, mint } = await sandbox.brand('polygon');
    const certificate = await mint();
    const phone = await openClaimForm(openWallet, certificate);
    const { page } = phone;
    const field = page.getByRole('textbox', { name: 'enter your public key' });
    const claim = page.getByRole('button', { name: 'Get ownership' });

    // An address has 40 hexadecimal digits after "0x", this has two.
    await field.fill('0x12');
    await see(phone, 'Please enter a valid public key');
    expect(await claim.isDisabled()).toBe(true);

    await field.fill(address);
    // Fails one sending only. The wallet must report it, and keep the address in the field for
    // another attempt.
    polygon.front.fail('eth_sendRawTransaction', new Error('This fails on demand'), 1);
    await claim.click();
    await see(phone, 'An error occured');
    await tap(phone, 'OK');
    expect(await field.inputValue()).toBe(address);

    // Declared while the form is already open, so the wallet has to ask about it at the time of
    // the claim and not rely on what it read when the page was loaded.
    await declareStolen(certificate);
    await claim.click();
    await page.locator('ion-alert', { hasText: 'This item has been declared stolen' }).waitFor();
    await tap(phone, 'OK');

    // Drops the failed attempt from the log, so that the count below covers just the double click.
    polygon.front.forget();
    // Two clicks in quick succession must lead to a single transaction. The emptied field then
    // tells that the claim is through.
    await claim.dblclick();
    await expect.poll(() => field.inputValue()).toBe('');
    expect(await polygon.read('smartAsset', 'ownerOf', [certificate.id])).toBe(address);
    expect(polygon.front.asked('eth_sendRawTransaction')).toHaveLength(1);
  });

  journey('hears when the chain takes long, and sends nothing twice', async ({ openWallet, sandbox }) => {
    const polygon = await sandbox.chain('polygon');
    const { front } = polygon;
    polygon.fundingTime = 0;
    const phone = await openClaimForm(openWallet, await (await sandbox.brand('polygon')).mint());
    const field = phone.page.getByRole('textbox', { name: 'enter your public key' });
    await field.fill(address);
    // Null is what a node answers for a transaction that is in no block yet, so the claim looks
    // pending and not failed.
    front.fail('eth_getTransactionReceipt', () => null);
    await field.press('Enter');
    await expect.poll(() => front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);

    // `runFor` fires repeated timers as often as they fall due, while `fastForward` fires each at
    // most once. Asking for the receipt again and again needs the former.
    await phone.page.clock.runFor(100_000);
    await see(phone, 'Your claim is not confirmed yet');
    await loaderGone(phone);
    await tap(phone, 'OK');
    expect(await field.inputValue()).toBe(address);

    front.heal();
    await field.press('Enter');
    await see(phone, 'Congratulations!');
    // The log has not been emptied in between, so this covers both presses of Enter: the second
    // one has picked up the transaction of the first.
    expect(front.asked('eth_sendRawTransaction')).toHaveLength(1);
  });

  journey('gets from the form back to the passport, and leaves no claim under way', async ({ openWallet, sandbox }) => {
    const { front } = await sandbox.chain('polygon');
    const { id, passphrase } = await (await sandbox.brand('polygon')).mint();
    const phone = await openWallet('browser', {
      host: 'polygon.localhost',
      path: `/${id},${passphrase}`,
      flips: ['newProductDetail', 'landingClaimWithAddress'],
    });
    const { page } = phone;
    const field = page.getByRole('textbox', { name: 'Please register your public key' });
    await tap(phone, 'I already have a non-Zerlin wallet');
    await field.waitFor();
    // The form has its own entry in the browser's history, so going back leads to the passport and
    // not out of the site.
    await page.goBack();
    await tap(phone, 'I already have a non-Zerlin wallet');

    await field.fill(address);
    front.fail('eth_getTransactionReceipt', () => null);
    await field.press('Enter');
    await expect.poll(() => front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);
    // Going back twice while the claim is pending must not lose it: once the receipt comes, the
    // success still shows.
    for (let press = 0; press < 2; press++) await page.goBack();
    front.heal();
    await see(phone, 'Congratulations!');
    await loaderGone(phone);

    await page.goBack();
    await see(phone, 'I already have a non-Zerlin wallet');
  });

  journey('hears of a claim whose confirmation got lost', async ({ openWallet, sandbox }) => {
    const { front } = await sandbox.chain('polygon');
    const phone = await openClaimForm(openWallet, await (await sandbox.brand('polygon')).mint());
    const field = phone.page.getByRole('textbox', { name: 'enter your public key' });
    await field.fill(address);
    // Only the answer to the sending is lost, which does not tell whether the transaction counts.
    // The wallet has to find that out before it reports a result.
    front.fail('eth_sendRawTransaction', 'cut off', 1);
    await field.press('Enter');
    await see(phone, 'Congratulations!');
  });

  journey.for([
    ['is given one of its own by a shared certificate', true],
    ['is not sent on by a link that somebody slipped into the content', false],
  ] as const)('%s', async ([, isAuthentic], { openWallet, sandbox }) => {
    const polygon = await sandbox.chain('polygon');
    const { mint, products, sharedClaim } = await sandbox.brand('polygon');
    const served = { ...products.shoe, externalContents: [sharedClaim] };
    // `content` is what the certificate stands for, `served` what the visitor receives. In the
    // second case they differ by the added link, and that difference is how the wallet can tell
    // that the link does not belong there.
    const certificate = await mint({ content: isAuthentic ? served : products.shoe, served });
    const { oneToMany, schemas } = sandbox.services;
    schemas.fail('*', 500);
    const phone = await openClaimForm(openWallet, certificate);
    const claimer = privateKeyToAddress(generatePrivateKey());

    const field = phone.page.getByRole('textbox', { name: 'enter your public key' });
    // In small letters an address carries no checksum, and the form has to accept it like that.
    await field.fill(claimer.toLowerCase());
    await field.press('Enter');
    await see(phone, 'This code could not be checked.'); // it may be a shared certificate
    // While the check is impossible, neither way may be taken: no transaction goes out, and the
    // service for shared certificates is not asked.
    expect(polygon.front.asked('eth_sendRawTransaction')).toEqual([]);
    expect(oneToMany.asked()).toEqual([]);
    schemas.heal();
    await tap(phone, 'OK');
    await field.press('Enter');
    // The claimer ends up with one product in both cases. The lines below tell which one.
    await expect.poll(() => polygon.read('smartAsset', 'balanceOf', [claimer])).toBe(1n);

    const owner = await polygon.read('smartAsset', 'ownerOf', [certificate.id]);
    // A genuine shared certificate stays with its owner and the claimer gets another one, so the
    // comparison is false. With the slipped-in link ignored, the claimer owns this very
    // certificate and the service was never asked.
    expect(owner === claimer).toBe(!isAuthentic);
    expect(oneToMany.asked()).toHaveLength(isAuthentic ? 1 : 0);
  });
});
