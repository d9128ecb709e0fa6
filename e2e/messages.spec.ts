import { deployment } from '@zerlin/deployment';
import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { cutOffCode, needSecondTry } from './chunks.ts';
import { newOwner } from './device-content.ts';
import { journey, type OpenWallet, type Start } from './journey.ts';
import { seeClock } from './system-bars.ts';
import {
  loaderGone,
  lookForNews,
  openedAddresses,
  pathOf,
  pressBackKey,
  pullDown,
  see,
  slidesOut,
  tap,
} from './wallet.ts';

interface Look {
  name: string;
  flips: string[];
  list: string;
  thread: string;
  /** The button that closes a thread. */
  close: string | RegExp;
  noMessage: string;
}

const legacy: Look = {
  name: 'legacy',
  flips: [],
  list: 'app-notifications-legacy',
  thread: 'app-chat-legacy',
  close: 'Close',
  noMessage: 'There is no message yet',
};
const redesigned: Look = {
  name: 'redesigned',
  flips: ['newNotificationsPage'],
  list: 'app-notifications-new',
  thread: 'app-chat-new',
  close: /^Back$/,
  noMessage: "You don't have any message yet",
};
const looks = [legacy, redesigned];

/** Waits until the tab bar shows this number of unread messages. */
const seeUnread = ({ page }: Phone, count: number): Promise<void> =>
  page.getByRole('tab', { name: `${count} Notif`, exact: true }).waitFor();

/** Waits until a message that was found is announced. */
async function seeToast(phone: Phone): Promise<void> {
  await phone.page.clock.fastForward(2500);
  await see(phone, 'You received a new message');
}

journey('A brand’s message is announced, and counted on the tab and the passport', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const brand = await sandbox.brand('mainnet');
  const watch = await brand.mint({ owner: owner.address });
  const phone = await openWallet('android', { owner, hasClock: true });
  await see(phone, 'Halden & Roe');

  await brand.send(watch);
  await lookForNews(phone);
  await seeUnread(phone, 1);
  await seeToast(phone);
  await brand.send(watch);
  await lookForNews(phone);
  await seeUnread(phone, 2);
  await phone.follow(`/tab/brand-list/product-detail/mainnet/${watch.id}`);
  await phone.page.getByRole('button', { name: 'Messages 2' }).waitFor();

  expect(phone.calls.filter(({ plugin }) => plugin === 'PushNotices')).toMatchObject([
    { method: 'start', options: { apiKey: 'sandbox-push-android' } },
    { method: 'setUser', options: { id: owner.address } },
  ]);
  expect(phone.errors).toEqual([]);
});

journey('The unread messages are those of the chosen chain type', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const counts = [
    ['testnet', 1],
    ['mainnet', 2],
    ['norelle', 1],
  ] as const;
  const sending = counts.map(async ([network, count]) => {
    const brand = await sandbox.brand(network);
    await brand.sendAll(Array(count).fill(await brand.mint({ owner: owner.address })));
  });
  await Promise.all(sending);

  const phone = await openWallet('iphone', { owner });
  await seeUnread(phone, 3);
  phone.memory.preferences.set('userChainType', '"testnet"');
  await phone.page.reload();
  await seeUnread(phone, 1);
});

journey.for(looks)(
  'The $name list says that a message could not be read, and shows it after another try',
  async ({ flips }, { openWallet, sandbox }) => {
    const { issuer } = sandbox.services;
    const owner = newOwner();
    const brand = await sandbox.brand('mainnet');
    const watch = await brand.mint({ owner: owner.address });
    const phone = await openWallet('android', { owner, flips, hasClock: true });
    await see(phone, 'Halden & Roe');
    issuer.fail('message.read', 500);
    await brand.send(watch);
    await lookForNews(phone);
    await expect.poll(() => issuer.asked('message.read').length).toBeGreaterThan(0);
    await seeToast(phone);

    await phone.page.getByRole('tab', { name: 'Notif' }).click();
    await see(phone, 'Your messages could not be loaded');
    issuer.heal();
    await tap(phone, 'Try again');

    await see(phone, 'Welcome to the family');
    await seeUnread(phone, 1);
  },
);

/** Opens the wallet at the list of messages, while some of the brands' servers give no answer. */
async function openMessages(
  openWallet: OpenWallet,
  start: Start,
  { failing = [], silent = [] }: { failing?: readonly number[]; silent?: readonly number[] },
): Promise<Phone> {
  const phone = await openWallet('android', { ...start, path: '/assets/icon/favicon.svg' });
  // Not by the sandbox: a browser opens only six connections to a server, and a stranger has one of his own.
  await phone.page.route('**/sandbox/issuer/**', async (route) => {
    const { params } = (route.request().postDataJSON() ?? {}) as { params?: { messageId?: number | string } };
    const messageId = Number(params?.messageId);
    if (failing.includes(messageId)) await route.abort();
    else if (!silent.includes(messageId)) await route.fallback();
  });
  await phone.page.goto(new URL('/tab/noti', phone.page.url()).href);
  return phone;
}

journey.for(looks)(
  'The $name list waits for no stranger, and a thread speaks only of its own product',
  async ({ flips, thread, noMessage }, { openWallet, sandbox }) => {
    const wallet = newOwner();
    const owner = wallet.address;
    const [brand, stranger] = [await sandbox.brand('mainnet'), await sandbox.brand('mainnet', 'unapproved')];
    const [watch, bag, lost] = await brand.mintAll([{ owner }, { owner, content: brand.products.bag }, { owner }]);
    const gifts = await stranger.mintAll(Array.from({ length: 20 }, () => ({ owner })));
    await brand.send(watch!);
    const failing = [await brand.send(bag!)];
    const lostId = await brand.send(lost!);
    sandbox.services.issuer.keep('mainnet', 'message', { messageId: lostId }, undefined);
    const silent: number[] = [];
    for (const gift of gifts) silent.push(await stranger.send(gift));

    const phone = await openMessages(openWallet, { owner: wallet, flips }, { failing, silent });
    const { page } = phone;
    const shown = page.locator('ion-router-outlet > .ion-page:not(.ion-page-hidden)').last();
    const openThread = (id: number) => phone.follow(`/notification/mainnet/${id}`);
    await see(phone, 'Welcome to the family');
    await see(phone, 'This list could not be refreshed'); // the brand's server has not answered for the bag

    await openThread(watch!.id);
    await see(phone, 'owners are always welcome');
    expect(await page.locator(thread).getByRole('alert').count()).toBe(0);
    await openThread(lost!.id);
    await see(phone, noMessage);
    await openThread(bag!.id);
    await see(phone, 'Your messages could not be loaded');
    await openThread(gifts[0]!.id);
    await shown.getByRole('progressbar').first().waitFor();
  },
);

journey(
  'An open thread marks as read only what was there, also while another message fails',
  async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const brand = await sandbox.brand('mainnet');
    const watch = await brand.mint({ owner: owner.address });
    const failing = [await brand.send(watch)];
    await brand.send(watch);
    const phone = await openMessages(openWallet, { owner, hasClock: true }, { failing });
    await seeUnread(phone, 1);
    await phone.follow(`/notification/mainnet/${watch.id}`);
    await see(phone, 'owners are always welcome');

    for (const count of [1, 2]) {
      await brand.send(watch);
      await lookForNews(phone);
      await phone.page.locator('app-chat-legacy li').nth(count).waitFor();
    }
    await tap(phone, 'Close');
    await seeUnread(phone, 2);
  },
);

journey(
  'A brand signs with its name, though that is also the key of a group of texts',
  async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const brand = await sandbox.brand('mainnet');
    const watch = await brand.mint({ owner: owner.address });
    await brand.send(watch);
    const phone = await openWallet('android', { owner, path: '/assets/icon/favicon.svg' });
    await phone.page.route('**/i18n/en-US.json', async (route) => {
      const texts = (await (await route.fetch()).json()) as object;
      await route.fulfill({ json: { ...texts, 'Halden & Roe': {} } });
    });
    await phone.page.goto(new URL(`/notification/mainnet/${watch.id}`, phone.page.url()).href);
    await see(phone, 'Halden & Roe,');
  },
);

journey(
  'A thread has its brand’s logo also without a message, but none above a forged one',
  async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const brand = await sandbox.brand('mainnet');
    const watch = await brand.mint({ owner: owner.address });
    const gift = await (await sandbox.brand('mainnet', 'unapproved')).mint({ owner: owner.address });
    const phone = await openWallet('android', { owner, hasClock: true });
    await see(phone, 'Halden & Roe');
    const logo = phone.page.locator('app-chat-legacy .brand').filter({ visible: true });
    await phone.follow(`/notification/mainnet/${watch.id}`);
    await see(phone, legacy.noMessage);
    await logo.waitFor();

    await brand.send(watch);
    await lookForNews(phone);
    await see(phone, 'owners are always welcome');
    expect(await logo.count()).toBe(1);
    const messageId = await brand.send(watch);
    const $schema = `${deployment.services.schemas}/version1/ZerlinMessage-i18n.json`;
    sandbox.services.issuer.keep('mainnet', 'message', { messageId }, { $schema, title: 'Pay now', content: 'Here' });
    await lookForNews(phone);
    await see(phone, 'Pay now');
    expect(await logo.count()).toBe(0);

    await phone.follow(`/notification/mainnet/${gift.id}`);
    await see(phone, legacy.noMessage);
    await phone.page.waitForTimeout(500);
    expect(await logo.count()).toBe(0);
  },
);

journey('A redesigned thread starts at its first unread message', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const brand = await sandbox.brand('mainnet');
  const name = 'Backup'; // also the key of a group of texts
  const watch = await brand.mint({ owner: owner.address, content: { ...brand.products.watch, name } });
  const thread = `/notification/mainnet/${watch.id}`;
  await brand.sendAll([watch, watch]);
  const phone = await openWallet('iphone', { owner, flips: redesigned.flips, hasClock: true });
  const { page } = phone;
  await page.emulateMedia({ reducedMotion: 'reduce' }); // a tap during a smooth scroll would end it
  await seeUnread(phone, 2);
  await phone.follow(thread);
  await see(phone, 'owners are always welcome');
  await tap(phone, /^Back$/);
  await page.getByRole('tab', { name: 'Notif', exact: true }).waitFor();
  await brand.sendAll([watch, watch, watch]);
  await lookForNews(phone);
  await seeUnread(phone, 3);

  await phone.follow(thread);
  const third = page.locator('app-message-item').nth(2);
  await third.getByText('Unread').waitFor();
  const gap = async (): Promise<number> => {
    const header = (await page.locator('app-chat-new .header-bar').boundingBox())!;
    return (await third.boundingBox())!.y - header.height;
  };
  await expect.poll(gap).toBeCloseTo(0, 0);

  await third.getByRole('button', { name: 'Picture' }).click();
  await page.locator('app-media-carousel-fullscreen').getByRole('button', { name: 'Close' }).click();
  await third.getByText('Unread').waitFor();
  expect(await gap()).toBeCloseTo(0, 0);

  await tap(phone, 'Notification options');
  await page.getByRole('dialog', { name }).waitFor();
  const sheet = page.locator('app-opt-in-out-modal');
  await sheet.getByText('Allow notifications').waitFor();
  await pullDown(phone, (await sheet.boundingBox())!.y + 10);
  await sheet.waitFor({ state: 'detached' });
  expect(phone.errors).toEqual([]);

  await tap(phone, /^Back$/);
  await page.getByRole('tab', { name: 'Notif' }).click();
  await see(phone, 'now'); // the age of the newest message
  await page.getByRole('tab', { name: 'NFT' }).click();
  await page.clock.fastForward(120_000);
  await page.getByRole('tab', { name: 'Notif' }).click();
  await see(phone, '2m');
  await phone.sleep(60);
  await see(phone, '1h');
});

/** Holds back a picture of a thread. Gives the operation that lets it load. */
async function holdPicture({ page }: Phone, file: string): Promise<() => Promise<void>> {
  let answer!: () => void;
  const answered = new Promise<void>((resolve) => (answer = resolve));
  const body = '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="500"/>';
  await page.route(`**/${file}`, async (route) => {
    await answered;
    await route.fulfill({ contentType: 'image/svg+xml', body });
  });
  const picture = page.locator(`app-message-item img[src$="${file}"]`).first();
  return async () => {
    answer();
    await expect.poll(() => picture.evaluate((it: HTMLImageElement) => it.naturalHeight)).toBe(500);
  };
}

journey('Late pictures move a redesigned thread only to keep its place', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const brand = await sandbox.brand('mainnet');
  const watch = await brand.mint({ owner: owner.address });
  await brand.send(watch, {
    $schema: `${deployment.services.schemas}/version1/ZerlinMessage-i18n.json`,
    title: 'Our workshop',
    content: `<img src="${deployment.brandWebsite}/late.svg">`,
  });
  const phone = await openWallet('iphone', { owner, flips: redesigned.flips, hasClock: true });
  const { page } = phone;
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.addStyleTag({ content: 'ion-content::part(scroll) { overflow-anchor: none }' }); // as on an iPhone
  const loadAbove = await holdPicture(phone, 'late.svg');
  const loadOthers = await holdPicture(phone, 'workshop.svg');
  await seeUnread(phone, 1);
  await phone.follow(`/notification/mainnet/${watch.id}`);
  await see(phone, 'Our workshop');
  await tap(phone, /^Back$/);
  await page.getByRole('tab', { name: 'Notif', exact: true }).waitFor();
  await brand.sendAll([watch, watch, watch]);
  await lookForNews(phone);
  await seeUnread(phone, 3);

  await phone.follow(`/notification/mainnet/${watch.id}`);
  const messages = page.locator('app-message-item');
  const top = async (): Promise<number> => (await messages.nth(1).boundingBox())!.y;
  await messages.nth(1).getByText('Unread').waitFor();
  await expect.poll(top).toBeCloseTo(68, -1);
  await loadAbove();
  await expect.poll(top).toBeCloseTo(68, -1);

  await messages.last().evaluate((it) => it.scrollIntoView()); // as a screen reader does, without a gesture
  const place = await top();
  await loadOthers();
  expect(await top()).toBe(place);
});

describe.for(looks)('The $name thread of a certificate', (look) => {
  const close = ({ page }: Phone): Promise<void> =>
    page.locator(look.thread).getByRole('button', { name: look.close }).click();

  journey.for<[string, (phone: Phone) => Promise<void>]>([
    ['button', close],
    ['back key', pressBackKey],
  ])('left by its %s has sent a receipt for each message', async ([, leave], { openWallet, sandbox }) => {
    const wallet = newOwner();
    const owner = wallet.address;
    const brand = await sandbox.brand('mainnet');
    const chain = await sandbox.chain('mainnet');
    const [watch, bag] = await brand.mintAll([{ owner }, { owner, content: brand.products.bag }]);
    const messageIds = [await brand.send(watch!), await brand.send(watch!)];
    await brand.send(bag!);
    const phone = await openWallet('android', { owner: wallet, flips: look.flips });
    const { page } = phone;
    await seeUnread(phone, 3);

    await page.getByRole('tab', { name: 'Notif' }).click();
    const rows = page.locator(`${look.list} li`);
    await expect.poll(() => rows.count()).toBe(look === legacy ? 3 : 2); // the redesigned one has a row a certificate
    await rows.filter({ hasText: 'Meridian 36' }).first().click();
    await see(phone, 'owners are always welcome');
    await leave(phone);
    const receipts = async (): Promise<number[]> =>
      (await chain.logs('message', 'MessageRead'))
        .filter(({ args }) => args['_receiver'] === owner)
        .map(({ args }) => Number(args['_messageId']));
    await expect.poll(async () => (await receipts()).sort()).toEqual(messageIds.sort());

    await seeUnread(phone, 1);
    await expect.poll(() => rows.getByRole('img', { name: 'Unread' }).count()).toBe(1);
    await page.reload();
    await seeUnread(phone, 1);
    expect(phone.errors).toEqual([]);
  });

  journey('opens from the passport, and leads back to it', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const watch = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const phone = await openWallet('iphone', { owner, flips: look.flips });
    const { page } = phone;
    const passport = `/tab/brand-list/product-detail/mainnet/${watch.id}`;
    await see(phone, 'Halden & Roe');
    await phone.follow(passport);
    await seeClock(phone, 'on dark');
    await tap(phone, 'Messages');
    await see(phone, look.noMessage);
    await seeClock(phone, 'on light');
    await tap(phone, 'Notification options');
    await seeClock(phone, 'on dark');
    await page.keyboard.press('Escape');
    await seeClock(phone, 'on light');

    const sliding = slidesOut(phone, 'app-chat');
    await close(phone);
    await sliding;
    await see(phone, 'You are the owner');
    await seeClock(phone, 'on dark');
    expect(pathOf(phone)).toBe(passport);
    await page.getByText('Care and service').filter({ visible: true }).scrollIntoViewIfNeeded();
    await seeClock(phone, 'on light');
    await tap(phone, 'Messages');
    await see(phone, look.noMessage);
    await page.getByRole('tab', { name: 'NFT' }).click();
    await page.locator('app-product-brand').waitFor();

    await phone.follow('/chat');
    await page.waitForURL('**/tab/noti');
  });

  journey('opens links by their type, and runs nothing of a hostile text', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const brand = await sandbox.brand('mainnet');
    const watch = await brand.mint({ owner: owner.address });
    const site = deployment.brandWebsite;
    await brand.send(watch, {
      $schema: `${deployment.services.schemas}/version1/ZerlinMessage-i18n.json`,
      title: 'An <i>offer</i>',
      content: `Read <a href="${site}/more">more</a> <a href="/intro">here</a> <a href="javascript:document.title='1'">now</a>
        <script>document.title = '2'</script><img src="x" onerror="document.title = '3'">`,
      externalContents: [
        // The legacy thread goes by the scheme first, and by the type only for proofs and tokens.
        { type: look === legacy ? 'system' : 'website', title: 'Visit us', url: `${site}/visit` },
        { type: 'proofLinkAction', title: 'Register', url: `${site}/register` },
        {
          type: look === legacy ? 'external' : 'website',
          title: 'Log in',
          url: `zerlin:certificate/proof/createAuthURL?url=${site}/login`,
        },
      ],
    });
    const phone = await openWallet('android', { owner, flips: look.flips });
    const { page } = phone;
    const opened = () => openedAddresses(phone);
    await seeUnread(phone, 1);
    await phone.follow(`/notification/mainnet/${watch.id}`);
    await see(phone, 'An <i>offer</i>');

    for (const name of ['here', 'now', 'more']) await page.getByText(name, { exact: true }).click();
    await expect.poll(opened).toEqual([`${site}/more`]);
    expect(pathOf(phone)).toBe(`/notification/mainnet/${watch.id}`);
    expect(await page.title()).not.toMatch(/\d/);
    await tap(phone, 'Visit us');
    await expect.poll(() => opened().at(-1)).toBe(`${site}/visit`);
    await tap(phone, 'Register');
    await expect.poll(() => opened().at(-1)).toContain(`${site}/register?proofLink=`);
    await tap(phone, 'Log in');
    await see(phone, 'Do you confirm the login into this website');
    await tap(phone, 'Cancel');
    await page.locator('ion-alert').waitFor({ state: 'detached' });

    for (const service of [(await sandbox.chain('mainnet')).front, sandbox.services.indexing]) service.fail('*', 500);
    await tap(phone, 'Register');
    await see(phone, 'Please check your connection and try again.');
    await loaderGone(phone);
    expect(opened()).toHaveLength(3);
  });

  journey('warns of a message that its brand did not seal', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const brand = await sandbox.brand('mainnet');
    const watch = await brand.mint({ owner: owner.address });
    const $schema = `${deployment.services.schemas}/version1/ZerlinMessage-i18n.json`;
    const forged = {
      $schema,
      title: 'Pay now',
      content: `<b>Pay</b> here${' and now'.repeat(1000)}`,
      externalContents: [{ title: 'Pay', url: deployment.brandWebsite }],
    };
    const messageId = await brand.send(watch);
    sandbox.services.issuer.keep('mainnet', 'message', { messageId }, forged);
    sandbox.services.media.fail('*', 500);
    const phone = await openWallet('android', { owner, flips: look.flips });
    await seeUnread(phone, 1);

    await phone.page.getByRole('tab', { name: 'Notif' }).click();
    await see(phone, 'Not verified');
    const picture = phone.page.locator(look.list).locator('img').first(); // the wallet's own
    await expect.poll(() => picture.evaluate((it: HTMLImageElement) => it.naturalWidth)).toBeGreaterThan(0);
    await tap(phone, 'Pay now');
    await see(phone, 'this message may not come from the brand');
    await see(phone, '<b>Pay</b> here');
    const thread = phone.page.locator(look.thread);
    for (const trusted of [
      thread.getByText('Halden'),
      thread.locator('ion-content img'),
      thread.locator('li button, li ion-button'),
    ]) {
      expect(await trusted.count()).toBe(0);
    }

    const isInView = (text: string) =>
      thread.getByText(text).evaluate((it) => {
        const { x, y, width, height } = it.getBoundingClientRect();
        return it.contains(document.elementFromPoint(x + width / 2, y + height / 2));
      });
    await thread.locator('li').evaluate((it) => it.scrollIntoView({ block: 'end' }));
    await expect.poll(() => isInView('this message may not come from the brand')).toBe(true);
    expect(await isInView('Pay now')).toBe(false);

    await close(phone);
    await tap(phone, 'Pay now');
    await expect.poll(() => isInView('Pay now')).toBe(true);
  });
});

journey(
  'the messages stay closed while their redesigned look can’t be downloaded',
  async ({ browser, skip, openWallet }) => {
    const { flips } = redesigned;
    const phone = await openWallet('android', { owner: newOwner(), flips, path: '/assets/icon/favicon.svg' });
    const network = await cutOffCode(phone, 'app-notification-item');
    await phone.page.goto(new URL('/', phone.page.url()).href);
    const openMessages = () => phone.page.getByRole('tab', { name: 'Notif' }).click();

    await openMessages();
    await expect.poll(() => network.failures).toBeGreaterThan(0);
    await see(phone, 'Your collection');

    await needSecondTry(browser, skip);
    network.heal();
    await openMessages();
    await see(phone, "You don't have any notifications yet");
  },
);
