import type { Phone } from '@zerlin/sandbox/phone';
import { generatePrivateKey, privateKeyToAddress } from 'viem/accounts';
import { expect } from 'vitest';
import { carouselCode, cutOffCode, holdCode } from './chunks.ts';
import { journey } from './journey.ts';
import { looks, type LookName } from './looks.ts';
import { loaderGone, see, tap } from './wallet.ts';

const host = 'mainnet.localhost';
const dialogs = 'ion-modal:not(.overlay-hidden)';

const tellsOfMissingPart = ({ page }: Phone): Promise<void> =>
  page.getByRole('alertdialog').getByText('This could not be loaded.').waitFor();

journey.for<[LookName, code: string, ...taps: (string | RegExp)[]]>([
  ['legacy', 'app-product-info-history', 'History', /^\s*Authentic\s*$/, 'Transparency'],
  ['legacy', 'selectors:[[`lib-photo-viewer`', 'Enlarge the picture'],
  ['legacy', 'as shareMemory', 'History'], // the way to the SDK
  ['redesigned', '`app-history-modal`', 'History'],
])(
  'On the web, a tap in the %s look whose part is missing says so, and loads the page anew (%s)',
  async ([look, code, ...taps], { openWallet, sandbox }) => {
    const { id, passphrase } = await sandbox.sample('mainnet', 'model');
    const phone = await openWallet('browser', {
      host,
      path: '/assets/icon/favicon.svg',
      flips: looks[look].flips,
    });
    const { page } = phone;
    const network = await cutOffCode(phone, code);
    const passport = new URL(`/${id},${passphrase}`, page.url()).href;
    await page.goto(passport);
    await see(phone, 'Get ownership');

    for (const name of [...taps, taps[0]!]) {
      await tap(phone, name);
      await tellsOfMissingPart(phone);
      await tap(phone, 'Cancel');
      await page.getByRole('alertdialog').waitFor({ state: 'detached' });
    }
    await tap(phone, taps[0]!);
    await tellsOfMissingPart(phone);
    const site = new URL('/*', passport).href;
    await page.route(site, (route) => route.abort());
    await Promise.all([page.waitForEvent('requestfailed'), tap(phone, 'Try again')]);
    await page.unroute(site);
    network.heal();
    await tap(phone, 'Try again');

    await page.getByRole('alertdialog').waitFor({ state: 'detached' });
    await see(phone, 'Get ownership');
    expect(page.url()).toBe(passport);
    await tap(phone, taps[0]!);
    await page.locator(dialogs).waitFor();
  },
);

journey(
  'On the web, the browser’s own dialog tells of missing parts if the alert is one',
  async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await sandbox.sample('mainnet', 'model');
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg' });
    const { page } = phone;
    const network = await cutOffCode(phone, 'alert-radio-group');
    await page.goto(new URL(`/${id},${passphrase}`, page.url()).href);
    await see(phone, 'Get ownership');
    page.on('dialog', (dialog) => dialog.accept());

    const site = new URL('/*', page.url()).href;
    await page.route(site, (route) => route.abort());
    await Promise.all([
      page.waitForEvent('requestfailed', (it) => it.method() === 'HEAD'),
      tap(phone, looks.legacy.mark),
    ]);
    await page.unroute(site);
    page.once('dialog', () => network.heal());
    await Promise.all([page.waitForEvent('load'), tap(phone, looks.legacy.mark)]);

    await see(phone, 'Get ownership');
    await tap(phone, looks.legacy.mark);
    await page.locator(dialogs).waitFor();
  },
);

journey.for<[LookName, code: string, ...taps: (string | RegExp)[]]>([
  ['legacy', 'app-product-info-history', looks.legacy.mark],
  ['legacy', 'selectors:[[`lib-photo-viewer`', 'Enlarge the picture'],
  ['legacy', 'selectors:[[`lib-photo-viewer`', 'Transparency', 'Recycled steel', 'Enlarge the picture'],
  ['legacy', '`Alert`,`ActionSheet`', looks.legacy.mark], // what opens any dialog
  ['redesigned', 'app-brand-authenticity-modal', looks.redesigned.mark],
  ['redesigned', 'app-description-modal', 'See more'],
])(
  'On the web, what a tap in the %s look opens is waited for behind the loader, so nothing else opens too (%s)',
  async ([look, code, ...taps], { openWallet, sandbox }) => {
    const { id, passphrase } = await sandbox.sample('mainnet', 'model');
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg', flips: looks[look].flips });
    const { page } = phone;
    const release = await holdCode(phone, code);
    await page.goto(new URL(`/${id},${passphrase}`, page.url()).href);
    await see(phone, 'Get ownership');
    await loaderGone(phone);

    for (const name of taps) await tap(phone, name);
    await page.locator('app-loader .shown').waitFor();
    release();
    await loaderGone(phone);
  },
);

journey(
  'On the web, a line that goes silent does not leave the page under the loader',
  async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await sandbox.sample('mainnet', 'model');
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg', hasClock: true });
    const { page } = phone;
    const release = await holdCode(phone, 'alert-radio-group'); // dialogs need it, and the alert that tells of a missing part
    await page.goto(new URL(`/${id},${passphrase}`, page.url()).href);
    await see(phone, 'Get ownership');
    await loaderGone(phone);

    await tap(phone, looks.legacy.mark);
    await page.locator('app-loader .shown').waitFor();
    await page.clock.runFor(40_000);
    await loaderGone(phone);
    release();
    await tellsOfMissingPart(phone);
  },
);

journey(
  'On the web, a line that goes silent does not leave a claim under the loader',
  async ({ openWallet, sandbox }) => {
    const { front } = await sandbox.chain('polygon');
    const { id, passphrase } = await (await sandbox.brand('polygon')).mint();
    const phone = await openWallet('desktop', {
      host: 'polygon.localhost',
      path: '/assets/icon/favicon.svg',
      flips: ['landingClaimWithAddress'],
      hasClock: true,
    });
    const { page } = phone;
    const release = await holdCode(phone, 'fromRandomMnemonic(){'); // the SDK, which signs
    await page.goto(new URL(`/${id},${passphrase}`, page.url()).href);
    const field = page.getByRole('textbox', { name: 'enter your public key' });
    await field.fill(privateKeyToAddress(generatePrivateKey()));
    await field.press('Enter');
    await page.locator('app-loader .shown').waitFor();
    await page.clock.runFor(40_000);
    await tellsOfMissingPart(phone);
    await loaderGone(phone);
    release();
    expect(front.asked('eth_sendRawTransaction')).toEqual([]);
  },
);

journey(
  'On the web, a missing part never offers to load the page anew while a claim is sent',
  async ({ openWallet, sandbox }) => {
    const { front } = await sandbox.chain('polygon');
    const { id, passphrase } = await (await sandbox.brand('polygon')).mint();
    const phone = await openWallet('desktop', {
      host: 'polygon.localhost',
      path: '/assets/icon/favicon.svg',
      flips: ['landingClaimWithAddress'],
      hasClock: true,
    });
    const { page } = phone;
    const network = await cutOffCode(phone, 'app-product-info-history');
    await page.goto(new URL(`/${id},${passphrase}`, page.url()).href);
    const field = page.getByRole('textbox', { name: 'enter your public key' });
    await field.fill(privateKeyToAddress(generatePrivateKey()));
    front.fail('eth_getTransactionReceipt', () => null);
    await field.press('Enter');
    await expect.poll(() => front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);
    await page.clock.runFor(100_000);
    await see(phone, 'Your claim is not confirmed yet');
    await tap(phone, 'OK');

    await tap(phone, 'History');
    await tellsOfMissingPart(phone);
    expect(await page.getByRole('button', { name: 'Try again' }).count()).toBe(0);
    await tap(phone, 'OK');
    await page.getByRole('alertdialog').waitFor({ state: 'detached' }); // or it would pass for the next one

    front.heal();
    await field.press('Enter');
    await see(phone, 'Congratulations!');
    await tap(phone, 'History');
    await tellsOfMissingPart(phone);
    network.heal();
    await tap(phone, 'Try again');
    await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  },
);

journey('A web page whose first files are missing says so in the visitor’s language', async ({ openWallet }) => {
  const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg', language: 'zh-HK' });
  await phone.page.route('**/main-*.js', (route) => route.fulfill({ status: 404 }));
  await phone.page.goto(new URL('/12,sesame', phone.page.url()).href);
  await phone.page.getByRole('alert').getByText('無法載入頁面。').waitFor();
});

journey('On the web, a form that is missing says so each time it is opened', async ({ openWallet, sandbox }) => {
  const { id, passphrase } = await (await sandbox.brand('polygon')).mint();
  const phone = await openWallet('browser', {
    host: 'polygon.localhost',
    path: '/assets/icon/favicon.svg',
    flips: ['newProductDetail', 'landingClaimWithAddress'],
  });
  await cutOffCode(phone, 'selectors:[[`lib-address-form`');
  await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);

  for (let visit = 0; visit < 2; visit++) {
    await tap(phone, 'I already have a non-Zerlin wallet');
    await tellsOfMissingPart(phone);
    await tap(phone, 'Cancel');
    await tap(phone, 'Back');
  }
});

journey('On the web, pictures that can’t be swiped say so once somebody tries', async ({ openWallet, sandbox }) => {
  const { mint, products } = await sandbox.brand('mainnet');
  const { id, passphrase } = await mint({ content: products.bag });
  const phone = await openWallet('browser', {
    host,
    path: '/assets/icon/favicon.svg',
    flips: looks.redesigned.flips,
  });
  const { page } = phone;
  const network = await cutOffCode(phone, carouselCode);
  await page.goto(new URL(`/${id},${passphrase}`, page.url()).href);
  await expect.poll(() => network.failures).toBeGreaterThan(0);

  await tap(phone, 'History');
  await page.locator(dialogs).waitFor();
  await page.goBack();
  await page.locator(dialogs).waitFor({ state: 'detached' });
  await page.locator('swiper-container').dispatchEvent('touchmove');
  await tellsOfMissingPart(phone);
});

journey(
  'On the web, a code for the phone that can’t be drawn says so at the next try',
  async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('desktop', { host, path: '/assets/icon/favicon.svg' });
    await cutOffCode(phone, 'amount of data is too big to be stored in a QR Code');
    await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);

    await see(phone, 'The code could not be created.');
    await tap(phone, 'Try again');
    await tellsOfMissingPart(phone);
  },
);
