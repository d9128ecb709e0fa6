import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { journey } from './journey.ts';
import { lookNames, looks, type LookName } from './looks.ts';
import { openRedesignedPassport, openTestnetPassport } from './passport.ts';
import { openedAddresses, pressBackKey, see, tap } from './wallet.ts';

const open = (phone: Phone, look: LookName, certificate: Certificate): Promise<void> =>
  look === 'legacy' ? openTestnetPassport(phone, certificate) : openRedesignedPassport(phone, certificate, 'testnet');

async function mintWatch(sandbox: Sandbox, changes: object): Promise<Certificate> {
  const { mint, products } = await sandbox.brand('testnet');
  return mint({ content: { ...products.watch, i18n: [], ...changes } });
}

const openDialogs = ({ page }: Phone) => page.locator('ion-modal').count();

const documentJourney = 'the transparency document opens its pages, whose links open outside (%s)';
journey.for(lookNames)(documentJourney, async (look, { openWallet, sandbox }) => {
  const phone = await openWallet('android', { flips: looks[look].flips });
  await open(phone, look, await sandbox.sample('testnet', 'pictures'));

  await tap(phone, 'Transparency');
  await phone.page.getByText('Sewn by seven people').click(); // has no page
  expect(await openDialogs(phone)).toBe(1);
  await tap(phone, 'Full-grain leather');
  await see(phone, 'nine months');
  await phone.page.getByRole('link', { name: 'how we choose them' }).click();

  await expect.poll(() => openedAddresses(phone)).toEqual(['https://brand.localhost/leather']);
  await pressBackKey(phone);
  if (look === 'legacy') {
    await expect.poll(() => openDialogs(phone)).toBe(1); // the redesigned list closes when an item opens
    await tap(phone, 'Close');
  }
  await expect.poll(() => openDialogs(phone)).toBe(0);
});

journey('a transparency item shows its pictures, film and links', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('iphone');
  const { page } = phone;
  await openTestnetPassport(phone, await sandbox.sample('testnet', 'model'));
  await tap(phone, 'Transparency');
  await tap(phone, 'Recycled steel');

  await tap(phone, 'Video');
  await page.locator('lib-player').getByRole('button', { name: 'Video' }).click();
  const film = 'https://www.youtube.com/watch?v=sandboxFilm';
  await expect.poll(() => openedAddresses(phone, { inApp: true })).toEqual([film]);
  await tap(phone, 'Picture 2/');
  await page.locator('lib-player').waitFor({ state: 'detached' });

  await tap(phone, 'Enlarge the picture');
  await page.locator('ion-modal .swiper-slide-active').waitFor();
  await pressBackKey(phone);
  await page.locator('ion-modal .swiper-slide-active').waitFor({ state: 'detached' });

  await tap(phone, 'Visit the steelworks');
  await expect.poll(() => openedAddresses(phone)).toEqual(['https://brand.localhost/']);
  expect(await openDialogs(phone)).toBe(2);
});

journey('a label tells what it stands for', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  await openTestnetPassport(phone, await sandbox.sample('testnet', 'photographs'));

  await tap(phone, 'Repairable');

  await see(phone, 'spare parts for thirty years');
});

journey('the hallmark explains its points, and looks its code up outside', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('iphone');
  await openTestnetPassport(phone, await sandbox.sample('testnet', 'photographs'));
  await tap(phone, 'Made in Geneva');

  for (const [point, detail] of [
    ['Origin', 'assembled in the Canton of Geneva'],
    ['Reliability', 'withstands the pressure'],
  ] as const) {
    await tap(phone, point);
    await phone.page.locator('.panel.open').getByText(detail).waitFor();
    await phone.page.locator('.panel.open').getByRole('button', { name: 'Close' }).click();
  }

  await tap(phone, '1000412');
  await expect.poll(() => openedAddresses(phone)).toEqual(['/sandbox/hallmark/secure?1000412']);
});

journey('the Swiss made seal shows the watch’s code and explains its points', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  await openTestnetPassport(phone, await sandbox.sample('testnet', 'photographs'));

  await tap(phone, 'Swiss made');
  await phone.page.locator('ion-modal').getByText('OR-N-0009').waitFor();
  await tap(phone, 'Watch Movement');

  await see(phone, 'At least 60%');
});

journey('a certificate that is not verified shows no seal', async ({ openWallet, sandbox }) => {
  const { mint, products } = await sandbox.brand('testnet', 'unapproved');
  const phone = await openWallet('android');

  await openTestnetPassport(phone, await mint({ content: products.photographedWatch }));

  await see(phone, 'Not verified');
  expect(await phone.page.getByRole('button', { name: /Made in Geneva|Swiss made|Repairable/ }).count()).toBe(0);
});

journey.for(lookNames)('the modals close when their passport is left (%s)', async (look, { openWallet, sandbox }) => {
  const phone = await openWallet('android', { flips: looks[look].flips });
  await open(phone, look, await sandbox.sample('testnet', 'model'));
  await tap(phone, 'Transparency');
  await tap(phone, 'Recycled steel');
  await see(phone, 'Visit the steelworks');

  await phone.follow('/tab/setting');

  await expect.poll(() => openDialogs(phone)).toBe(0);
});

const hostileText = `<h2 onclick="document.title='run'">Care</h2><img src="x" alt="" onerror="document.title='run'">
  <a href="javascript:document.title='run'">Script</a> <a href="">Empty</a> <a href="/backup-words">Words</a>
  <iframe src="/backup-words"></iframe><div class="ion-page" style="position: fixed; inset: 0">Cover</div>`;

const hostileJourney = 'a hostile document runs nothing, and its good entries still open (%s)';
journey.for(lookNames)(hostileJourney, async (look, { openWallet, sandbox }) => {
  const phone = await openWallet('android', { flips: looks[look].flips });
  const { page } = phone;
  const entry = {
    title: 'Calfskin',
    category: 'constructor',
    avatar: 'javascript:run()',
    detail: { htmlPage: hostileText },
  };
  const document = [
    null,
    'text',
    { title: {}, subtitle: [1], detail: 7, id: {} },
    { ...entry, id: 1 },
    { ...entry, id: 1 },
    { subtitle: 'Without a title' },
  ];
  await page.route('**/transparency.json', (route) => route.fulfill({ json: document }));
  await open(phone, look, await sandbox.sample('testnet', 'pictures'));
  const address = page.url();

  await tap(phone, 'Transparency');
  await see(phone, 'Without a title');
  await tap(phone, 'Calfskin');
  const modal = page.locator(look === 'legacy' ? 'app-label-modal' : 'app-transparency-details-modal');
  const text = modal.locator('lib-brand-text');
  for (const name of ['Care', 'Script', 'Empty', 'Words']) {
    await text.getByText(name, { exact: true }).dispatchEvent('click'); // the text covers itself, but nothing else
  }

  expect(await text.locator('iframe').count()).toBe(0);
  expect([page.url(), await page.title()]).toEqual([address, 'Norelle']);
  await modal.getByRole('button', { name: 'Close' }).click();
  await expect.poll(() => openDialogs(phone)).toBe(look === 'legacy' ? 1 : 0);
});

journey('a hostile item frames no page of the wallet', async ({ openWallet, sandbox }) => {
  const picture = { mediaType: 'picture', type: 'transparencyPicture', url: '/sandbox/media/watch.svg' };
  const films = ['/backup-words', "javascript:parent.document.title='run'", 'https://film.localhost/42'];
  const medias = [picture, picture, ...films.map((url) => ({ mediaType: 'video', type: 'film', url }))];
  const item = { title: 'Steel', category: 'material', description: hostileText, medias };
  const items = [item, { medias: [{}] }, { subtitle: 'Without a title' }];
  const phone = await openWallet('android');
  const { page } = phone;
  // This website tries to replace the wallet by another page.
  const body = '<p>Film</p><script>top.location = "https://forger.localhost"</script>';
  await page.route('https://film.localhost/**', (route) => route.fulfill({ contentType: 'text/html', body }));
  await openTestnetPassport(phone, await mintWatch(sandbox, { transparencyItems: items }));
  const address = page.url();
  await tap(phone, 'Transparency');
  await see(phone, 'Without a title');
  await tap(phone, 'Steel');

  for (const number of [3, 4]) {
    await tap(phone, `Video ${number}/`);
    await see(phone, 'This could not be loaded.');
  }
  await tap(phone, 'Video 5/');
  await page.frameLocator('app-transparency-item-modal iframe').getByText('Film').waitFor();

  expect([page.url(), await page.title()]).toEqual([address, 'Norelle']);
});

journey(
  'the redesigned item shows its media and links, and leaves out what is hostile',
  async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { flips: looks.redesigned.flips });
    const { page } = phone;
    const youtube = (url: string) => ({
      mediaType: 'youtube',
      type: 'transparencyVideo',
      url,
      embedURL: '/backup-words',
    });
    const medias = [
      { mediaType: 'picture', type: 'icon', url: '/sandbox/media/bag.svg' },
      { mediaType: 'picture', type: 'transparencyPicture', url: '/sandbox/media/watch.svg' },
      youtube("javascript:parent.document.title='run'"),
      youtube('https://www.youtube.com/watch?v=sandboxFilm'),
    ];
    const externalContents = [
      { type: 'website', title: 'Script', url: "javascript:document.title='run'" },
      { type: 'website', title: 'Steelworks', url: 'https://brand.localhost' },
    ];
    const item = { title: 'Steel', category: 'constructor', description: hostileText, medias, externalContents };
    const transparencyItems = [{ medias: [{}] }, { subtitle: 'Without a title' }, item];
    await open(phone, 'redesigned', await mintWatch(sandbox, { transparencyItems }));
    const address = page.url();
    await tap(phone, 'Transparency');
    await see(phone, 'Without A Title');
    await tap(phone, 'Steel');

    const modal = page.locator('app-transparency-details-modal');
    await modal.locator('header img[src$="bag.svg"]').waitFor();
    await modal.getByText('This could not be loaded.').waitFor();
    const frames = modal.locator('iframe');
    await expect
      .poll(() => frames.evaluateAll((all) => all.map((frame) => (frame as HTMLIFrameElement).src)))
      .toEqual(['https://www.youtube.com/embed/sandboxFilm']);
    expect(await modal.locator('lib-picture img').count()).toBe(1);
    await tap(phone, 'Script');
    await tap(phone, 'Steelworks');
    await expect.poll(() => openedAddresses(phone)).toEqual(['https://brand.localhost/']);
    expect([page.url(), await page.title()]).toEqual([address, 'Norelle']);
  },
);

journey.for([
  ['approved', 'Authentic NFT', 'unquestionably genuine', 'made by hand in a valley'],
  ['unapproved', 'Product details unaltered', 'cannot be trusted', 'A young studio'],
] as const)(
  'the redesigned passport tells about its %s brand',
  async ([kind, check, verdict, about], { openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand('testnet', kind);
    const phone = await openWallet('iphone', { flips: looks.redesigned.flips });
    await open(phone, 'redesigned', await mint({ content: products.watch }));

    await tap(phone, 'Protocol certification');
    await see(phone, check);
    await see(phone, verdict);
    await tap(phone, 'Close');
    await expect.poll(() => openDialogs(phone)).toBe(0);

    await tap(phone, /^About/);
    const brandSheet = phone.page.locator('app-brand-modal');
    await brandSheet.getByText(about).waitFor();
    expect(await brandSheet.getByText('Not verified').count()).toBe(kind === 'approved' ? 0 : 1);
    await tap(phone, 'Instagram');
    await expect.poll(() => openedAddresses(phone)).toEqual([expect.stringContaining('instagram')]);
  },
);
