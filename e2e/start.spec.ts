import type { Device, Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import wallet from '../apps/wallet/package.json' with { type: 'json' };
import { cutOffCode, needSecondTry } from './chunks.ts';
import { firstScreenLimits, openCollection, openWebPassport, totalOf } from './first-screen.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';

const devices: Device[] = ['android', 'iphone', 'browser'];
const longTimeout = { timeout: 20_000 };
const getInfo = () => ({ version: '7.8.9', build: '4711' });

const seeCollection = ({ page }: Phone): Promise<void> =>
  page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();

/** The redesigned screens, and the page that shows their parts. */
const newLook = /^(.*-new|new-app-tab|app-demo)$/;

/** The selectors of the components that the page has downloaded so far. */
function watchComponents({ page }: Phone): Set<string> {
  const selectors = new Set<string>();
  page.on('response', async (response) => {
    if (!response.url().endsWith('.js')) return;
    const code = await response.text().catch(() => '');
    for (const [, selector] of code.matchAll(/selectors:\[\[.([\w-]+)/g)) selectors.add(selector!);
  });
  return selectors;
}

const callsOf = ({ calls }: Phone, plugin: string): string[] =>
  calls.filter((call) => call.plugin === plugin).map(({ method }) => method);

describe('The wallet starts', () => {
  journey.for(devices)('on %s, with an empty collection', async (device, { openWallet, sandbox }) => {
    const phone = await openWallet(device, { plugins: { App: { getInfo } } });

    await seeCollection(phone);
    expect(new URL(phone.page.url()).pathname).toBe('/tab/brand-list');

    const { analytics } = sandbox.services;
    await expect.poll(() => analytics.events.map((event) => event.event_type), longTimeout).toContain('appStart');
    const isPhone = device !== 'browser';
    expect(analytics.events.find((event) => event.user_properties)!.user_properties!.$set).toMatchObject({
      name: 'NorelleWallet',
      numberOfAppLaunch: expect.any(Number) as number,
      buildNb: isPhone ? '7.8.9' : wallet.version,
      versionCode: isPhone ? (device === 'android' ? 4711 : '4711') : wallet.version,
      idfa: isPhone ? '5f5f5f5f-5f5f-5f5f-5f5f-5f5f5f5f5f5f' : 'IDFA00000000-0000-0000-0000-000000000000',
    });
    expect(callsOf(phone, 'SplashScreen')).toEqual(isPhone ? ['hide'] : []);
    expect(phone.errors).toEqual([]);
  });

  journey('as soon as its first page shows, without waiting for a timeout', async ({ openWallet }) => {
    const phone = await openWallet('android');
    await phone.page.getByRole('heading', { name: 'Your collection', exact: true }).waitFor();
    await expect.poll(() => callsOf(phone, 'SplashScreen'), { timeout: 3000 }).toEqual(['hide']);
  });

  journey('in the size of text that the phone is set to', async ({ openWallet }) => {
    const phone = await openWallet('android', { plugins: { TextZoom: { getPreferred: () => ({ value: 1.5 }) } } });
    const fontSize = () => phone.page.evaluate(() => getComputedStyle(document.documentElement).fontSize);
    await expect.poll(fontSize).toBe('24px');
    // The web view’s own text zoom is reset, or the scale would apply twice.
    expect(phone.calls).toContainEqual({ plugin: 'TextZoom', method: 'set', options: { value: 1 } });
  });

  journey('once the phone has a screen lock', async ({ openWallet }) => {
    let deviceIsSecure = false;
    const phone = await openWallet('android', {
      plugins: { BiometricAuthNative: { checkBiometry: () => ({ isAvailable: false, deviceIsSecure }) } },
    });

    await phone.page.getByRole('button', { name: 'Secure my device' }).click();
    await expect.poll(() => callsOf(phone, 'PhoneSettings')).toEqual(['openSecurity']);
    expect(phone.memory.secrets.size).toBe(0);

    deviceIsSecure = true;
    await phone.send('App', 'resume');
    await expect.poll(() => phone.memory.secrets.size).toBe(1);
  });

  journey('on an iPhone, which asks about tracking, then about notices', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('iphone', { path: '/assets/icon/favicon.svg' });
    const questions = () =>
      phone.calls.map(({ method }) => method).filter((name) => /^(requestTracking|start)$/.test(name));
    phone.questions.isAppActive = false;
    await phone.page.goto(new URL('/', phone.page.url()).href);
    await seeCollection(phone);
    await phone.page.waitForTimeout(1000);
    expect(questions()).toEqual(['requestTracking']);

    await phone.activate();
    await phone.activate();
    await expect.poll(questions, longTimeout).toEqual(['requestTracking', 'requestTracking', 'start']);
    const properties = () => sandbox.services.analytics.events.map((event) => event.user_properties?.$set);
    await expect.poll(() => properties().findLast(Boolean), longTimeout).toMatchObject({ trackingRefused: false });
  });

  journey.for<Device>(['android', 'iphone', 'browser'])(
    'on %s without a network, and opens its wallet when there is one',
    async (device, { openWallet, sandbox }) => {
      sandbox.services.contracts.fail('*', 503);
      const phone = await openWallet(device);
      const hasPhrase = async () =>
        device === 'browser' ? phone.page.evaluate(() => 'mnemonic' in localStorage) : phone.memory.secrets.size > 0;
      await phone.page.getByRole('heading', { name: 'Your collection', exact: true }).waitFor();
      await expect.poll(() => sandbox.services.contracts.asked().length).toBeGreaterThan(0);
      expect(await hasPhrase()).toBe(false);

      sandbox.services.contracts.heal();
      await expect.poll(hasPhrase, longTimeout).toBe(true);
      await seeCollection(phone);
    },
  );

  journey('with its dialogs, though their code did not arrive at first', async ({ browser, skip, openWallet }) => {
    const phone = await openWallet('browser', { path: '/assets/icon/favicon.svg' });
    const network = await cutOffCode(phone, 'popovers=');
    await phone.page.goto(new URL('/', phone.page.url()).href);
    await expect.poll(() => network.failures, longTimeout).toBeGreaterThan(0);
    await needSecondTry(browser, skip);
    network.heal();

    await phone.page.getByRole('button', { name: 'Recover' }).click();
    await phone.page.getByText('Welcome to Zerlin Wallet!').first().waitFor();
  });

  journey('with its translations, though the network is gone for a while', async ({ openWallet }) => {
    const phone = await openWallet('browser', { path: '/assets/icon/favicon.svg', hasClock: true });
    let requests = 0;
    await phone.page.route('**/i18n/*.json', (route) => (++requests > 9 ? route.continue() : route.abort()));
    await phone.page.goto(new URL('/', phone.page.url()).href);
    await expect.poll(() => phone.page.clock.runFor(1000).then(() => requests)).toBe(10);
    await seeCollection(phone);
  });

  journey.for<Device>(['android', 'iphone'])(
    'on %s by a link, and masks its passphrase in analytics',
    async (device, { openWallet, sandbox }) => {
      const referringParams = { '+clicked_branch_link': true, deeplink: 'https://mainnet.localhost/12,sesame' };
      await openWallet(device, {
        plugins: { BranchDeepLinks: { getLatestReferringParams: () => ({ referringParams }) } },
      });

      const opened = () => sandbox.services.analytics.events.find((event) => event.event_type === 'deeplink_branchio');
      await expect
        .poll(() => opened()?.event_properties, longTimeout)
        .toMatchObject({ link: 'https://mainnet.localhost/12,***' });
    },
  );

  journey.for<Device>(['android', 'iphone'])(
    'again on %s, when a link brings it back',
    async (device, { openWallet, sandbox }) => {
      const { analytics } = sandbox.services;
      const others = ['$identify', 'tabChange', 'SCREEN_brand-list'];
      const events = () => analytics.events.map((event) => event.event_type).filter((name) => !others.includes(name));
      const phone = await openWallet(device);
      await expect.poll(events).toEqual(['AppStart', 'appStart']);

      const wakeUp = 'https://maker.localhost/wc?requestId=1759&sessionTopic=';
      const referringParams = { '+clicked_branch_link': false, '+non_branch_link': `${wakeUp}7f6e504b` };
      phone.plugins['BranchDeepLinks']!['getLatestReferringParams'] = () => ({ referringParams });
      await phone.send('App', 'resume');
      await phone.send('BranchDeepLinks', 'init');

      await expect.poll(events).toEqual(['AppStart', 'appStart', 'onResume', 'deeplink_native']);
      const opened = analytics.events.find(({ event_type }) => event_type === 'deeplink_native');
      expect(opened!.event_properties).toMatchObject({ link: `${wakeUp}***` });
      expect(phone.errors).toEqual([]);
    },
  );
});

/** Safari loads a preloaded file again for a `fetch` with another cache mode. Chromium doesn't. */
function watchPreloads(): void {
  const send = fetch;
  const loadedTwiceBySafari: string[] = [];
  Object.assign(window, {
    loadedTwiceBySafari,
    fetch(url: string, options: RequestInit = {}) {
      const preload = document.querySelector(`link[rel=preload][href="${url}"]`);
      if (preload && (options.cache ?? 'default') !== 'default') loadedTwiceBySafari.push(url);
      return send(url, options);
    },
  });
}

journey.for(lookNames)('the first screen comes fast in the %s look', async (look, { openWallet }) => {
  const { page } = await openWallet('android', { flips: looks[look].listFlips, path: '/assets/icon/favicon.svg' });
  const arrivals = await openCollection(page, new URL('/', page.url()).href);

  const [loading, read] = [totalOf(arrivals.loading.files), totalOf(arrivals.read.files)];
  console.log(
    `The first screen, ${look}, takes ${Math.round(loading / 1000)} kB, and ${Math.round(read / 1000)} kB until it has read.`,
  );
  expect(loading).toBeGreaterThan(100_000);
  expect(loading).toBeLessThan(firstScreenLimits.loading);
  expect(read).toBeLessThan(firstScreenLimits.read);
  const iconFonts = arrivals.read.files.filter(({ url }) => url.includes('icomoon'));
  expect(iconFonts).toHaveLength(look === 'legacy' ? 0 : 1);
});

journey.for([
  ['android', undefined, 'app-wallet-connect-v2-settings'],
  ['browser', 'mainnet.localhost', 'app-product-detail-legacy'],
] as const)(
  'no redesigned screen is downloaded on %s while its flip is off',
  async ([device, host, lastOne], { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet(device, { host, path: '/assets/icon/favicon.svg' });
    const components = watchComponents(phone);
    await phone.page.goto(new URL(host ? `/${id},${passphrase}` : '/', phone.page.url()).href);

    await expect.poll(() => [...components], longTimeout).toContain(lastOne);
    await expect.poll(() => sandbox.services.analytics.events.length, longTimeout).toBeGreaterThan(0);
    await phone.page.waitForTimeout(1000);
    expect([...components].filter((selector) => newLook.test(selector))).toEqual([]);
  },
);

journey.for(lookNames)(
  'the web edition loads nothing else before a passport is seen, however slow the device (%s)',
  async (look, { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const { flips } = looks[look];
    const { page } = await openWallet('browser', {
      host: 'mainnet.localhost',
      path: '/assets/icon/favicon.svg',
      flips,
    });
    const devTools = await page.context().newCDPSession(page);
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: 8 });
    const { files } = await openWebPassport(page, new URL(`/${id},${passphrase}`, page.url()).href, look);
    expect(totalOf(files)).toBeLessThan(firstScreenLimits.passport);
  },
);

journey.for(lookNames)(
  'the web edition shows a passport fast, and loads nothing else (%s)',
  async (look, { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const { page } = await openWallet('browser', {
      host: 'mainnet.localhost',
      path: '/assets/icon/favicon.svg',
      flips: looks[look].flips,
    });
    const sockets: string[] = [];
    page.on('websocket', (socket) => sockets.push(socket.url()));
    await page.addInitScript(watchPreloads);
    const { files } = await openWebPassport(page, new URL(`/${id},${passphrase}`, page.url()).href, look);

    const bytes = totalOf(files);
    console.log(`The ${look} passport takes ${Math.round(bytes / 1000)} kB in the web edition.`);
    expect(bytes).toBeGreaterThan(100_000);
    expect(bytes).toBeLessThan(firstScreenLimits.passport);

    // The app preloads its other pages now. Analytics is what the web edition loads last.
    await expect.poll(() => sandbox.services.analytics.events.length, longTimeout).toBeGreaterThan(0);
    const isOpened = (name: string) => page.evaluate((name) => !!customElements.get(name), name);
    expect(await isOpened('ion-tab-bar')).toBe(false);

    // The schemas, like the picture, are there before anybody waits for them, and come only once.
    const askedAt = (part: string) =>
      page.evaluate((part) => {
        const requests = performance.getEntriesByType('resource').filter(({ name }) => name.includes(part));
        return requests.map(({ startTime }) => startTime);
      }, part);
    const [brand] = await askedAt('/sandbox/issuer/published/');
    const schemas = await askedAt('/sandbox/schemas/');
    expect(schemas).toHaveLength(2);
    expect(Math.max(...schemas)).toBeLessThan(brand!);
    expect(await askedAt('/media/watch.svg')).toHaveLength(1);
    const { issuer, schemas: schemaHost } = sandbox.services;
    expect([schemaHost.asked().length, issuer.asked('/published/*').length]).toEqual([2, 1]);
    expect(await page.evaluate('loadedTwiceBySafari')).toEqual([]);

    // The common icons have a small font of their own.
    const loaded = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
    expect(loaded.filter((name) => name.includes('icomoon'))).toHaveLength(look === 'legacy' ? 0 : 1);
    expect(sockets).toEqual([]);

    // The first file asks for all that the others lead to.
    expect(await page.locator('link[rel=modulepreload]').count()).toBeGreaterThan(20);

    // Nothing needs the word list of recovery phrases.
    const hasWordList = async (url: string) => (await (await fetch(url)).text()).includes('acoustic');
    const scripts = loaded.filter((name) => name.endsWith('.js'));
    expect(await page.evaluate(`Promise.all(${JSON.stringify(scripts)}.map(${hasWordList}))`)).not.toContain(true);
  },
);
