import { setTimeout } from 'node:timers/promises';
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { giveWatchWithEvent } from './collection.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { loaderGone, see, tap, windTo } from './wallet.ts';

const comesBack = (phone: Phone) => phone.send('App', 'resume');
const isOnline = ({ page }: Phone) => page.evaluate(() => window.dispatchEvent(new Event('online')));

/** How many of the brand's pictures the user sees there. */
const picturesIn = ({ page }: Phone, place: string): Promise<number> =>
  page
    .locator(`${place} img[src*="/sandbox/media/"]`)
    .evaluateAll(
      (pictures) =>
        pictures.filter((it) => (it as HTMLImageElement).naturalWidth && it.checkVisibility({ opacityProperty: true }))
          .length,
    );

journey.for(lookNames)(
  'pictures that a bad line has kept back come later, and only once (%s)',
  async (look, { openWallet, sandbox }) => {
    const { flips = [], listFlips = [], tiles } = looks[look];
    const owner = newOwner();
    const { id } = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const phone = await openWallet('android', { owner, flips: [...flips, ...listFlips], path: '/tab/setting' });
    const { page } = phone;
    const asked: string[] = [];
    page.on('request', (request) => request.url().includes('/sandbox/media/') && asked.push(request.url()));

    for (const [path, place] of [
      ['/tab/brand-list', tiles],
      [`/tab/brand-list/product-detail/mainnet/${id}`, 'app-product-detail'],
    ] as const) {
      await page.route('**/sandbox/media/**', (route) => route.abort('internetdisconnected'));
      await phone.follow(path);
      await expect.poll(() => asked.length).toBeGreaterThan(0);
      expect(await picturesIn(phone, place)).toBe(0);

      await page.unroute('**/sandbox/media/**');
      await (look === 'legacy' ? comesBack : isOnline)(phone);
      await expect.poll(() => picturesIn(phone, place)).toBeGreaterThan(0);
      asked.length = 0;
      await comesBack(phone);
      await isOnline(phone);
      await page.waitForTimeout(500);
      expect(asked).toEqual([]);
    }
  },
);

journey.for(['web', 'app'] as const)(
  'one lost request, whichever it is, hides no product (%s)',
  { timeout: 180_000 }, // it opens a passport for each request
  async (edition, { openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand('mainnet');
    const phone =
      edition === 'web'
        ? await openWallet('browser', { host: 'mainnet.localhost', path: '/assets/icon/favicon.svg' })
        : await openWallet('android');
    const { page } = phone;
    let [asked, lost] = [0, 0];
    await page.route(/\/sandbox\/(indexing\/report|issuer|node)/, (route) =>
      ++asked === lost ? route.abort() : route.fallback(),
    );
    const outcomes: string[] = [];
    while (asked >= lost) {
      const name = `Watch ${++lost}`;
      const { id, passphrase } = await mint({ content: { ...products.watch, name } });
      asked = 0;
      if (edition === 'web') await page.goto(new URL(`/${id},${passphrase}`, page.url()).href, { waitUntil: 'commit' });
      else await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/requestOwnership`);
      const outcome = new RegExp(`${name}$|not exist`);
      outcomes.push(await page.getByRole('heading', { name: outcome }).last().innerText());
    }
    expect(lost).toBeGreaterThan(5);
    expect(outcomes).toEqual(outcomes.map((_, index) => `Watch ${index + 1}`));
  },
);

journey('a code that the brand refuses is asked for once', async ({ openWallet, sandbox }) => {
  const { id } = await (await sandbox.brand('mainnet')).mint();
  const phone = await openWallet('browser', { host: 'mainnet.localhost', path: `/${id},wrong` });
  await see(phone, 'does not exist');
  expect(sandbox.services.issuer.asked('certificate.read')).toHaveLength(1);
});

journey(
  'in mainland China, the web page reads by the proxy what it could not reach',
  async ({ openWallet, sandbox }) => {
    const { countries, share } = sandbox.services;
    countries.fail('/', () => setTimeout(1000, { country: 'CN' })); // the early read has ended by then
    share.fail('/proxifier/authorized.json', () => ['localhost', 'mainnet.localhost']);
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('browser', { host: 'mainnet.localhost', path: '/assets/icon/favicon.svg' });
    const { page } = phone;
    await page.route(/\/sandbox\/issuer\//, (route) => route.abort());
    await page.route('**/sandbox/proxy/**', (route) => {
      const [, address] = route.request().url().split('/sandbox/proxy/');
      return route.continue({ url: new URL(address!, page.url()).href });
    });
    await page.goto(new URL(`/${id},${passphrase}`, page.url()).href);
    await see(phone, 'Meridian 36');
  },
);

journey.for(lookNames)(
  'a 3D model that could not be loaded is loaded again, until it is shown (%s)',
  async (look, { openWallet, sandbox }) => {
    const owner = newOwner();
    const { id } = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const path = `/tab/brand-list/product-detail/mainnet/${id}`;
    const phone = await openWallet('iphone', { owner, flips: looks[look].flips, path });
    const { page } = phone;
    let [asked, isDown] = [0, true];
    await page.route('**/watch.glb', (route) => {
      asked++;
      return isDown ? route.abort('internetdisconnected') : route.fallback();
    });
    const failure = page.locator('lib-media-viewer, app-media-carousel-fullscreen').getByText('could not be loaded');
    await see(phone, looks[look].mark);
    await loaderGone(phone);
    if (look === 'redesigned') await page.locator('app-media-carousel .loaded').first().click();

    await tap(phone, /^3D model/);
    await failure.waitFor();
    await tap(phone, /^Picture 1/);
    const askedBefore = asked;
    await tap(phone, /^3D model/);
    await expect.poll(() => asked).toBeGreaterThan(askedBefore);
    await failure.waitFor();

    isDown = false;
    await (look === 'legacy' ? comesBack : isOnline)(phone);
    await page.waitForFunction(() => document.querySelector<HTMLElement & { loaded: boolean }>('model-viewer')?.loaded);
    await failure.waitFor({ state: 'detached' });
    const askedInAll = asked;
    await comesBack(phone);
    await isOnline(phone);
    await tap(phone, /^Picture 1/);
    await tap(phone, /^3D model/);
    await page.waitForTimeout(500);
    expect(asked).toBe(askedInAll);
  },
);

journey.for(lookNames)(
  'an event that could not be read is read again, also while the history is open (%s)',
  async (look, { openWallet, sandbox }) => {
    const { issuer } = sandbox.services;
    const owner = newOwner();
    const watch = await giveWatchWithEvent(owner.address, sandbox);
    issuer.fail('event.read', 500);
    const path = `/tab/brand-list/product-detail/mainnet/${watch.id}`;
    const phone = await openWallet('android', { owner, flips: looks[look].flips, path });

    await tap(phone, /^History/);
    await see(phone, 'The details of this entry could not be loaded.');
    issuer.heal();
    await comesBack(phone);
    await see(phone, 'Serviced in the workshop');
  },
);

journey.for(lookNames)(
  'what fails just after the phone has slept is loaded some seconds later, also in an open history (%s)',
  async (look, { openWallet, sandbox }) => {
    const { issuer } = sandbox.services;
    const owner = newOwner();
    const watch = await giveWatchWithEvent(owner.address, sandbox);
    const phone = await openWallet('android', {
      owner,
      flips: looks[look].flips,
      path: '/tab/setting',
      hasClock: true,
    });
    const { page } = phone;
    let cutOff!: () => void;
    const isCutOff = new Promise<void>((resolve) => (cutOff = resolve));
    const pictures: Promise<void>[] = [];
    await page.route('**/sandbox/media/**', (route) => void pictures.push(isCutOff.then(() => route.abort())));
    issuer.fail('event.read', 500);
    await phone.follow(`/tab/brand-list/product-detail/mainnet/${watch.id}`);
    await tap(phone, /^History/);
    await see(phone, 'The details of this entry could not be loaded.');

    issuer.forget();
    await phone.sleep(1);
    await expect.poll(() => issuer.asked('event.read').length).toBeGreaterThan(0);
    cutOff();
    await Promise.all(pictures);
    await page.unroute('**/sandbox/media/**');
    issuer.heal();

    await windTo(phone, 'Serviced in the workshop', 5000);
    await expect.poll(() => picturesIn(phone, 'app-product-detail')).toBeGreaterThan(0);
  },
);

journey.for([
  ['approved', 'legacy'],
  ['approved', 'redesigned'],
  ['unapproved', 'legacy'],
] as const)(
  'the open list of an %s brand reads again what it could not read, a stranger’s only a few times (%s)',
  async ([kind, look], { openWallet, sandbox }) => {
    const { issuer } = sandbox.services;
    const owner = newOwner();
    await (await sandbox.brand('mainnet', kind)).mint({ owner: owner.address });
    for (const method of ['update.read', 'certificate.read']) issuer.fail(method, 500);
    const phone = await openWallet('android', { owner, flips: looks[look].listFlips, hasClock: true });
    await see(phone, 'Details unavailable');

    const isReadMoreThan = async (times: number): Promise<boolean> => {
      for (let minutes = 0; minutes < 80; minutes += 2) {
        await phone.page.clock.fastForward('02:00');
        await phone.page.waitForTimeout(200);
        if (issuer.asked('update.read').length > times) return true;
      }
      return false;
    };
    expect(await isReadMoreThan(10)).toBe(kind === 'approved');

    issuer.heal();
    if (kind === 'approved') await windTo(phone, 'Meridian 36', 60_000);
  },
);
