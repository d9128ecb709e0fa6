/*
 * Takes a phone to a brand's page, from a passport or straight by its path, and checks what the
 * page shows and what its buttons open. Where a journey needs a bad answer, it installs one with
 * `fail` before it follows the path, so that the page's first request already meets it; `heal`
 * brings the real answer back for a retry. The `accounts` and `links` tables serve twice: as the
 * identity that the brand sends, and as the list of addresses that its buttons must open.
 */
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { openPassport } from './passport.ts';
import { openedAddresses, pathOf, see, tap, walletOn } from './wallet.ts';

/**
 * Oldest first, so a test can compare the whole list or find the address of its nth tap by index.
 */
const opened = (phone: Phone): string[] => openedAddresses(phone, { inApp: true });

journey('The passport leads to the brand’s page, and its arrow back', async ({ openWallet, sandbox }) => {
  const watch = await (await sandbox.brand('mainnet')).mint();
  const phone = await openWallet('iphone', { owner: newOwner() });
  await openPassport(phone, watch);
  // Kept before leaving, to prove at the end that the arrow returns to this very passport and not
  // just to a page that looks like it.
  const passport = pathOf(phone);

  await tap(phone, 'Halden & Roe');
  await see(phone, 'made by hand in a valley workshop');
  await phone.page.getByRole('img', { name: 'Halden & Roe' }).waitFor();
  await tap(phone, 'Our workshop');
  await tap(phone, 'instagram');
  // Polled because a tap can return before the address has been opened. The order is that of the
  // two taps.
  await expect.poll(() => opened(phone)).toEqual(['https://brand.localhost/', 'https://instagram.com/handr']);

  // The search stays inside the brand's page, so a Back button elsewhere in the document can't be
  // clicked instead.
  await phone.page.locator('app-brand-page').getByRole('button', { name: 'Back' }).click();
  await see(phone, 'Slide to claim the NFT');
  expect(pathOf(phone)).toBe(passport);
});

journey(
  'An unapproved brand’s page has no pictures, and says that it is not verified',
  async ({ openWallet, sandbox }) => {
    const { account } = await sandbox.brand('mainnet', 'unapproved');
    // The word in this path is the marker by which the last check finds forbidden requests among
    // those for the app's own pictures.
    const stolen = new URL('/stolen.svg', sandbox.url).href;
    // The name is padded with 400 lines, which would push anything placed after it far down the
    // page. The description and the pictures all point to the same marked address, through a
    // background, image tags and picture entries.
    sandbox.services.indexing.fail('/identity/:network/:issuer', () => ({
      name: `Halden & Roe${' '.repeat(9)}${'…\n'.repeat(400)}`,
      description:
        `<table background="${stolen}"><td>Renew <img src="${stolen}"> your guarantee</table>` +
        // A text that becomes a picture once it is parsed again.
        `<form><math><mtext></form><form><mglyph><style></math><img src="${stolen}">`,
      pictures: ['brandLogoHeaderReversed', 'brandBackgroundPicture'].map((type) => ({ type, url: stolen })),
    }));
    const phone = await openWallet('android', { hasClock: true });
    const page = phone.page.locator('app-brand-page');
    const pictures: string[] = [];
    // Listens before the page is opened, since a request made earlier than the listener would go
    // unnoticed.
    phone.page.on('request', (request) => request.resourceType() === 'image' && pictures.push(request.url()));
    await walletOn(phone);

    const { front } = await sandbox.chain('mainnet');
    // With this call failing, the brand's approval is unknown, which the page must tell apart from
    // a refusal.
    front.fail('eth_call', 500);
    await phone.follow(`/brand-page/${account.address}`);
    // The clock may only be moved once the identity has been asked for.
    await expect.poll(() => sandbox.services.indexing.asked('/identity/:network/:issuer').length).toBeGreaterThan(0);
    // Each poll moves the page's clock on by five seconds, so that waits inside the page pass
    // without real time. The count must be exactly one: a text shown twice fails too.
    const seeLater = (text: string) =>
      expect
        .poll(async () => {
          await phone.page.clock.fastForward(5000);
          return page.getByText(text).count();
        })
        .toBe(1);
    await seeLater('Could not be checked');

    // The page isn't opened again: it has to find the new answer by itself.
    front.heal();
    await seeLater('Not verified');
    await page.getByRole('heading', { name: /^Not verified Halden/ }).waitFor();
    // The label comes before the name in the heading, so even a name of 400 lines must leave it
    // within the top 200 pixels. `boundingBox` gives null for an invisible element, hence the
    // assertion.
    const { y } = (await page.getByText('Not verified').boundingBox())!;
    expect(y).toBeLessThan(200);
    // Comes last, so that it covers both the time when approval was unknown and the time after the
    // refusal.
    expect(pictures.filter((url) => url.includes('stolen'))).toEqual([]);
  },
);

journey('A brand’s page is in its reader’s language', async ({ openWallet, sandbox }) => {
  const { account } = await sandbox.brand('mainnet');
  const phone = await openWallet('android', { language: 'de-CH', path: `/brand-page/${account.address}` });

  await see(phone, 'seit 1891 von Hand in einem Tal gemacht');
  await see(phone, 'Unsere Werkstatt');
  await walletOn(phone); // the identity is read again once the wallet has opened
  await phone.page.getByRole('img', { name: 'Halden & Roe' }).waitFor();
});

/** Each account or link of the brand, and what a tap on it opens. Without an address it must not be shown. */
const accounts: [{ type?: unknown; value?: unknown }, string?][] = [
  [{ type: 'youtube', value: 'UC123' }, 'https://youtube.com/channel/UC123'],
  [{ type: 'youtube', value: 'https://www.youtube.com/c/orvel' }, 'https://www.youtube.com/c/orvel'],
  [{ type: 'twitter', value: 'https://twitter.com/orvel' }, 'https://twitter.com/orvel'],
  [{ type: 'twitter', value: 'orvel' }, 'https://twitter.com/orvel'],
  [{ type: 'facebook', value: 'orvel' }, 'https://facebook.com/orvel'],
  [{ type: 'linkedin', value: 'https://jobs.localhost/orvel' }, 'https://jobs.localhost/orvel'],
  [{ type: 'constructor', value: 'https://brand.localhost/1' }, 'https://brand.localhost/1'],
  [{ type: 7, value: 'https://brand.localhost/2' }, 'https://brand.localhost/2'],
  [{ type: 'twitter' }],
  [{ type: 'instagram', value: { name: 'orvel' } }],
  [{ type: 'website', value: ' java\nscript:alert(1)' }],
];
/**
 * 24 characters of origin and slash plus 9000 letters. The link that uses it has no title, so the
 * address itself becomes the button's text.
 */
const longAddress = `https://brand.localhost/${'a'.repeat(9000)}`;
/**
 * Here too, a row without a second element must give no button. Every plain object inherits a
 * property called `constructor`, so a careless lookup by type would find a function for that row
 * instead of nothing.
 */
const links: [{ type?: unknown; title?: unknown; url?: unknown }, string?][] = [
  [{ type: 'website', title: 'Shop', url: 'https://brand.localhost/shop' }, 'https://brand.localhost/shop'],
  [{ title: ['Untitled'], url: 'https://brand.localhost/more' }, 'https://brand.localhost/more'],
  [{ url: longAddress }, longAddress],
  [{ type: 'constructor', title: 'Jobs', url: 'https://brand.localhost/jobs' }, 'https://brand.localhost/jobs'],
  [{ type: 'deepLinkDomain', title: 'Domain', url: 'https://link.localhost' }],
  [{ type: 'hostedWallet', title: 'Hosted', url: 'https://wallet.localhost' }],
  [{ type: 'label', title: 'Repairable' }],
  [{ type: 'website', title: 'Script', url: 'javascript:alert(1)' }],
  [{ type: 'website', title: 'Give it back', url: 'zerlin:transferFrom?params=7,0x1' }],
];

journey('What a careless or hostile brand writes is shown only as far as it works', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  const { account } = await sandbox.brand('mainnet');
  await walletOn(phone);
  // If the `onerror` handler ran, it would change the document's title, which the last line
  // checks. The 80 paragraphs make the text long enough to be folded.
  const description =
    '<p class="back">We make <a href="https://brand.localhost/bags">bags</a>.</p>' +
    '<img src="none" onerror="document.title = \'hacked\'"><a href="javascript:alert(1)">Tap</a>' +
    '<p>Word </p>'.repeat(80);
  // The nulls and the bare string stand among good entries, which must still be shown.
  sandbox.services.indexing.fail('/identity/:network/:issuer', () => ({
    name: { first: 'Orvel' },
    description,
    pictures: [{ type: 'brandLogoHeaderReversed', url: 'http://localhost:1/gone.png' }, null],
    socialmedia: [...accounts.map(([account]) => account), null, 'orvel'],
    externalContents: links.map(([link]) => link),
  }));
  await phone.follow(`/brand-page/${account.address}`);

  await see(phone, 'Brand name not available');
  await page.getByRole('link', { name: 'bags' }).click();
  // This address takes index 0 of the opened list, which shifts those of the buttons below by one.
  await expect.poll(() => opened(phone)).toEqual(['https://brand.localhost/bags']);

  const whole = (): Promise<number> => page.locator('.description').evaluate((text) => text.clientHeight);
  // Folded, the text must stay under 422 pixels; unfolded, it must pass 844, and the button must
  // go.
  expect(await whole()).toBeLessThan(844 / 2);
  await tap(phone, 'See more');
  await expect.poll(whole).toBeGreaterThan(844);
  expect(await page.getByRole('button', { name: 'See more' }).count()).toBe(0);

  // Rows without an address become empty arrays and vanish: 8 accounts and 4 links remain, so 12
  // buttons are expected, accounts first.
  const targets = [...accounts, ...links].flatMap(([, target]) => target ?? []);
  const buttons = page.locator('app-brand-page section button');
  // Checked before the taps: one button too many would otherwise show up only as a wrong address
  // further on.
  expect(await buttons.count()).toBe(targets.length);
  const beginning = longAddress.slice(0, 1000); // all of it could take the page seconds to lay out
  expect(await page.getByText(beginning, { exact: true }).count()).toBe(1);
  for (const [index, target] of targets.entries()) {
    // Button 0 must open the first YouTube channel as entry 1 of the list, button 11 the last link
    // as entry 12.
    await buttons.nth(index).click();
    await expect.poll(() => opened(phone).at(index + 1)).toBe(target);
  }
  expect(await page.title()).toBe('Norelle');
});

journey('A brand’s page shows what is right in an identity of wrong types', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  await walletOn(phone);
  // Every field has a type that the page can't use. The first case below repairs only the name,
  // the second nothing.
  const wrong = {
    name: ['Orvel'],
    description: 7,
    pictures: 'none',
    socialmedia: {},
    externalContents: 'none',
    i18n: 5,
  };
  // Sets the answer before following the path, or the page could load the earlier identity.
  const open = async (kind: 'approved' | 'labelled', identity: object): Promise<void> => {
    sandbox.services.indexing.fail('/identity/:network/:issuer', () => identity);
    await phone.follow(`/brand-page/${(await sandbox.brand('mainnet', kind)).account.address}`);
  };
  // One usable field is enough for a page: the name is shown, and a text stands in for the
  // description.
  await open('labelled', { ...wrong, name: 'Orvel' });
  await phone.page.getByRole('heading', { name: 'Orvel' }).waitFor();
  await see(phone, 'This brand has no description');

  await open('approved', wrong);
  await see(phone, 'This brand could not be loaded');

  // The answer must be good again before the tap, as the retry asks for it at once.
  sandbox.services.indexing.heal();
  await tap(phone, 'Try again');
  await see(phone, 'made by hand in a valley workshop');
});

journey(
  'The brand of the badges can’t be read, and says so once the user gives up',
  async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { hasClock: true });
    await walletOn(phone);
    // This brand's identity is asked of `api`, while the other journeys here replace the answer of
    // `indexing`.
    const { api } = sandbox.services;
    api.fail('*', 500);
    await phone.follow('/tab/brand-page/0x773211AaCfde8782Ba241fddb471925B4A41d209');
    // The nth request must have arrived before the clock moves on, so the loop proves that there
    // is one request per step: 1, 2, 3, then 4.
    for (const tries of [1, 2, 3, 4]) {
      await expect.poll(() => api.asked('/identity/:network/:address').length).toBe(tries);
      await phone.page.clock.fastForward(2000); // to the next try
    }
    // The page admits the failure only after this dialog has been dismissed.
    await tap(phone, 'OK');
    await see(phone, 'This brand could not be loaded');

    sandbox.services.api.heal();
    await tap(phone, 'Try again');
    await see(phone, 'Badges of the events that you have been to');
  },
);
