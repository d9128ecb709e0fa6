import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { cutOffCode, legacyPassportCode, passportCode } from './chunks.ts';
import { journey } from './journey.ts';
import { loaderGone, pathOf, windTo } from './wallet.ts';

/** Waits for the page with this heading. */
const seePage = ({ page }: Phone, name: string): Promise<void> =>
  page
    .locator('h1:visible', { hasText: new RegExp(`^${name}$`) })
    .last()
    .waitFor();

/** The heading of the passport page for a certificate that does not exist. */
const noPassport = 'This NFT does not exist or is not reachable';

describe('On a phone', () => {
  journey('each page has its address', async ({ openWallet }) => {
    const phone = await openWallet('android');
    await phone.page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();
    expect(pathOf(phone)).toBe('/tab/brand-list');

    for (const [path, page] of [
      ['/faq', 'app-faq'],
      ['/setting/wallet-connect-v2', 'app-wallet-connect-v2-settings'],
      ['/notification/polygon/12', 'app-chat'],
      ['/chat', 'app-noti'],
      ['/brand-page/0x1', 'app-brand-page'],
      ['/tab/brand-list/product-detail/notification/mainnet/12', 'app-chat'],
      ['/tab/brand-list/product-detail/polygon/12/myCertificate', 'app-certificate-card-page'],
      ['/tab/brand-list/product-detail/polygon/12/abc/requestOwnership', 'app-product-detail'],
      ['/tab/brand-page/0x2', 'app-brand-page'],
    ] as const) {
      await phone.follow(path);
      await phone.page.locator(`${page}:visible`).last().waitFor();
    }
    expect(pathOf(phone)).toBe('/tab/brand-list/brand-page/0x2');
  });

  journey('links of certificates and unknown addresses lead nowhere', async ({ openWallet }) => {
    const phone = await openWallet('iphone', { path: '/faq' });
    await seePage(phone, 'FAQ');

    const tabsThatAreOff = ['/tab/exchange', '/tab/scan-zozid', '/tab/brands'];
    for (const path of ['/12,abc', '/proof/12,abc', '/setting/xyz', '/a/b/c', ...tabsThatAreOff]) {
      await phone.follow(path);
      await expect.poll(() => pathOf(phone)).toBe('/faq');
    }
    await seePage(phone, 'FAQ');
  });

  journey.for(['/12,abc', '/a/b/c'])('a start at %s opens the collection', async (path, { openWallet }) => {
    const phone = await openWallet('android', { path });

    await seePage(phone, 'Your collection');
    expect(pathOf(phone)).toBe('/tab/brand-list');
  });

  journey('a start at a page whose PIN is not given opens the collection', async ({ openWallet }) => {
    const phone = await openWallet('iphone', { path: '/home-backup' });
    await phone.page.getByRole('dialog', { name: 'Pin Code' }).waitFor();
    await phone.page.getByRole('button', { name: 'Close' }).click();

    await seePage(phone, 'Your collection');
    expect(pathOf(phone)).toBe('/tab/brand-list');
  });

  journey('pages with secrets ask for the PIN, and stay closed without it', async ({ openWallet }) => {
    const phone = await openWallet('android', { path: '/faq' });
    await seePage(phone, 'FAQ');

    for (const path of ['/backup-words', '/export-mnemonic', '/test/import-encrypted-mnemonic']) {
      await phone.follow(path);
      await phone.page.locator('app-auth').waitFor();
      await phone.page.evaluate(() =>
        document.querySelector<HTMLElement & { dismiss(): Promise<void> }>('ion-modal')!.dismiss(),
      );
      await expect.poll(() => pathOf(phone)).toBe('/faq');
    }
  });
});

describe('In the web edition', () => {
  const host = 'mainnet.localhost';

  journey.for([
    ['/', 'Get ownership'],
    ['/proof/', 'This proof is not valid'],
  ])('%s<id>,<passphrase> shows the certificate', async ([start, footer], { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host, path: `${start}${id},${passphrase}` });

    await seePage(phone, 'Meridian 36');
    await phone.page.getByText(footer!).waitFor();
    await loaderGone(phone);
  });

  journey.for([
    ['/', 'generic'],
    ['/export-mnemonic?jwt=a.b.c', 'generic'],
    ['/tab/pending/https%3A%2F%2Fbrand.localhost%2Fshared%3Flabel%3D1', 'generic'],
    ['/wc?uri=wc%3A7f6e%402%3Frelay-protocol%3Dirn', 'generic'],
    ['/12,abc?s', 'passport'],
  ])('%s leads to the app, and back to the page before', async ([path, kind], { openWallet, sandbox }) => {
    const phone = await openWallet('browser', { host, path: path! });

    await phone.page.getByRole('heading', { name: 'In the app' }).waitFor();

    const [request] = sandbox.services.share.asked('/deeplink/:kind');
    expect(request!.params['kind']).toBe(kind);
    const { zerlinLink } = request!.body as { zerlinLink: string };
    expect(new URL(zerlinLink).host).toMatch(host);
    expect(zerlinLink).toContain(path);
    if (path!.startsWith('/export')) {
      expect(new URL(zerlinLink).searchParams.get('$og_title')).toBe('Connect your wallet');
    }
    await phone.page.goBack();
    expect(phone.page.url()).toBe('about:blank');
  });

  journey.for(['/', '/export-mnemonic?jwt=a.b.c', '/tab/noti'])(
    '%s offers another try when the way to the app is closed',
    async (path, { openWallet, sandbox }) => {
      const { share } = sandbox.services;
      share.fail('/deeplink/:kind', 500);
      const phone = await openWallet('browser', { host, path });
      await phone.page.getByRole('alertdialog').getByText('An error occured').waitFor();
      await loaderGone(phone);

      share.heal();
      await phone.page.getByRole('button', { name: 'Try again' }).click();
      await phone.page.getByRole('heading', { name: 'In the app' }).waitFor();
      const { zerlinLink } = share.asked('/deeplink/:kind').at(-1)!.body as { zerlinLink: string };
      expect(zerlinLink).toContain(path);
    },
  );

  journey('the analytics event is sent before the redirect to the app', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('browser', { host, path: '/12,abc?s' });
    await phone.page.getByRole('heading', { name: 'In the app' }).waitFor();

    const { analytics, share } = sandbox.services;
    const event = analytics.events.find(({ event_type }) => event_type === 'deeplinkFront_SkipPWA');
    expect(event).toMatchObject({ event_properties: { certificateId: '12' }, user_id: expect.any(String) as string });
    expect(share.asked('/deeplink/:kind')[0]!.body).toMatchObject({ userId: event!.user_id });
  });

  journey('a hanging analytics service does not block the redirect to the app', async ({ openWallet, sandbox }) => {
    sandbox.services.analytics.fail('*', 'silent');
    const phone = await openWallet('browser', { host, path: '/12,abc?s' });
    await phone.page.getByRole('heading', { name: 'In the app' }).waitFor();
  });

  journey('the link of a test network turns the page to the test chains', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('browser', { host: 'testnet.localhost', path: '/12,abc' });
    await seePage(phone, noPassport);
    await phone.page.locator('network-watemark').getByText('testnet').waitFor();

    const { id, passphrase } = await (await sandbox.brand('testnet')).mint();
    await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);
    await seePage(phone, 'Meridian 36');
  });

  journey('a page whose code does not arrive offers another try', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg' });
    const network = await cutOffCode(phone, passportCode);
    await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);

    await phone.page.getByRole('alertdialog').getByText(noPassport).waitFor();
    network.heal();
    await phone.page.getByRole('button', { name: 'Try again' }).click();
    await seePage(phone, 'Meridian 36');
  });

  journey('a passport whose look does not arrive does so, too', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host, path: '/assets/icon/favicon.svg' });
    const network = await cutOffCode(phone, legacyPassportCode);
    await phone.page.goto(new URL(`/${id},${passphrase}`, phone.page.url()).href);

    await seePage(phone, noPassport);
    network.heal();
    // Other browsers than Chromium would not ask again for the missing file in the same page.
    const loadsAnew = phone.page.waitForRequest((request) => request.isNavigationRequest());
    await phone.page.getByRole('button', { name: 'Try again' }).click();
    await loadsAnew;
    await seePage(phone, 'Meridian 36');
  });

  journey.for(['/auth', '/tab/noti', '/brand-page/0x1', '/test/import-encrypted-mnemonic'])(
    '%s leads to that page of the app, without the query, which can hold a secret',
    async (path, { openWallet, sandbox }) => {
      const phone = await openWallet('browser', { host, path: `${path}?mnemonic=12ab#34cd` });
      await phone.page.getByRole('heading', { name: 'In the app' }).waitFor();

      const { origin } = new URL(phone.page.url());
      expect(sandbox.services.share.asked('/deeplink/:kind')).toMatchObject([
        { params: { kind: 'generic' }, body: { zerlinLink: origin + path } },
      ]);
      await phone.page.goBack();
      expect(phone.page.url()).toBe('about:blank');
    },
  );

  journey('a passport stays open when something on it leads to a page of the app', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host, path: `/${id},${passphrase}` });
    await seePage(phone, 'Meridian 36');
    const { page } = phone;
    const address = page.url();
    await page.evaluate(() => {
      for (const path of ['/tab/noti', '/faq']) history.pushState(null, '', path);
    });

    await page.goBack();
    await expect.poll(() => page.url()).toBe(address);
    await page.waitForTimeout(1000);
    expect(page.url()).toBe(address);
    await seePage(phone, 'Meridian 36');
  });

  journey('the page says so when the wallet does not open', async ({ openWallet, sandbox }) => {
    sandbox.services.contracts.fail('*', 500);
    const phone = await openWallet('browser', { host, path: '/12,abc', hasClock: true });

    await windTo(phone, noPassport, 10_000);
    await phone.page.getByRole('heading', { name: noPassport }).waitFor();
    await loaderGone(phone);
  });

  journey('a certificate is shown when the deep-link service fails', async ({ openWallet, sandbox }) => {
    sandbox.services.share.fail('/deeplink/:kind', 500);
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host, path: `/${id},${passphrase}?s` });
    await seePage(phone, 'Meridian 36');
    await loaderGone(phone);
  });
});
