import type { Sandbox } from '@zerlin/sandbox';
import type { ServiceRequest } from '@zerlin/sandbox/server';
import type { Phone } from '@zerlin/sandbox/phone';
import type { Address } from 'viem';
import { expect } from 'vitest';
import { breakBadges } from './badges.ts';
import { messageList, ownedList } from './collection.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import {
  enterWords,
  keepToasts,
  lookForNews,
  otherPhrase,
  pathOf,
  phraseOn,
  see,
  tap,
  unlock,
  windTo,
} from './wallet.ts';

const eventsRoute = '/multichain/:chainType/contract/:contract/:event';

/** Winds the phone's clock until the watcher has started `count` more polls, of three queries each. */
async function polls(count: number, phone: Phone, { services: { indexing } }: Sandbox): Promise<void> {
  indexing.forget();
  const queries = async (): Promise<number> => {
    const { length } = indexing.asked(eventsRoute);
    if (length < 3 * count) await lookForNews(phone);
    return length;
  };
  // The watcher skips a poll that is due while it still reads the answers to the last one.
  await expect.poll(queries, { interval: 500, timeout: 30_000 }).toBeGreaterThanOrEqual(3 * count);
}

const vibrations = ({ calls }: Phone): number => calls.filter(({ method }) => method === 'vibrate').length;

journey(
  'A certificate that a brand sends is announced once, as is its message, and a stranger’s are soon passed over',
  async ({ openWallet, sandbox }) => {
    const { indexing } = sandbox.services;
    const brand = await sandbox.brand('norelle');
    const owner = newOwner();
    const phone = await openWallet('android', { owner, hasClock: true });
    const { page } = phone;
    const restart = async (): Promise<void> => {
      expect(phone.errors).toEqual([]);
      indexing.forget();
      await page.reload();
      phone.errors.length = 0; // those of requests that the restart has cut off
      // The clock may only be wound once the wallet is open: waiting for it has a timeout.
      await expect.poll(() => indexing.asked(messageList).length).toBeGreaterThan(0);
    };
    await see(phone, 'nothing in your wallet');
    await page.clock.setSystemTime(Date.now() + 3_600_000); // an hour ahead of the indexing API
    phone.memory.preferences.delete('transferToDate');
    await restart();
    await see(phone, 'nothing in your wallet');
    await polls(1, phone, sandbox);

    const stored = new Map(phone.memory.preferences);
    await keepToasts(phone);
    await brand.send(await brand.mint({ owner: owner.address }));
    await polls(1, phone, sandbox);
    await see(phone, 'You have received a new NFT');
    await page.clock.fastForward(2500); // the toasts follow one another
    await see(phone, 'You received a new message');
    await restart();
    await see(phone, 'Halden & Roe');
    await polls(2, phone, sandbox); // a poll's events are announced before the next poll starts

    expect(vibrations(phone)).toBe(2); // one double vibration
    expect(phone.errors).toEqual([]);

    // A stranger sends certificates, takes one back, sends it again, and also reserves ids in the owner's name.
    const stranger = await sandbox.brand('norelle', 'unapproved');
    const { id } = await stranger.mint({ owner: owner.address });
    const chain = await sandbox.chain('norelle');
    const send = (contract: 'smartAsset' | 'store', name: string, ...args: unknown[]) =>
      chain.send(stranger.account.privateKey, contract, name, args);
    for (let times = 0; times < 3; times++) {
      await send('smartAsset', 'recoverTokenToIssuer', id);
      await send('smartAsset', 'transferFrom', stranger.account.address, owner.address, id);
    }
    await stranger.mint({ owner: owner.address });
    for (let reserved = 1; reserved < 9; reserved++) await send('store', 'reserveToken', id + reserved, owner.address);
    await polls(1, phone, sandbox);
    await expect.poll(() => vibrations(phone)).toBe(2 + 3); // three double vibrations begin
    expect(indexing.asked(ownedList).length).toBeLessThan(9); // they came together, so the lists were read once
    await polls(1, phone, sandbox);
    await expect.poll(() => vibrations(phone)).toBe(2 + 2 * 3);

    // With a full disk, the next start finds what was stored before.
    phone.plugins['PreferencesOnDisk'] = { save: () => Promise.reject(new Error('The phone has no room for it')) };
    phone.memory.preferences.clear();
    for (const [key, value] of stored) phone.memory.preferences.set(key, value);
    await restart();
    await see(phone, 'Halden & Roe');
    await polls(2, phone, sandbox);
    expect(vibrations(phone)).toBe(2 + 2 * 3);
  },
);

/** What the indexing API lists, without `createdAfter`, by the argument that names the wallet. */
async function listedEvents({ httpFetch }: Sandbox, owner: Address): Promise<Record<string, IndexedEvent[]>> {
  const list = async (contract: string, event: string, argument: string) => {
    const path = `/multichain/mainnet/contract/${contract}/${event}?returnValues.${argument}=${owner}`;
    return [argument, (await httpFetch(`/sandbox/indexing${path}`)) as IndexedEvent[]];
  };
  return Object.fromEntries(
    await Promise.all([
      list('messageContract', 'MessageSent', '_receiver'),
      list('smartAssetContract', 'Transfer', '_to'),
      list('smartAssetContract', 'Transfer', '_from'),
    ]),
  ) as Record<string, IndexedEvent[]>;
}

interface IndexedEvent {
  timestamp: number;
}

/** The events that a poll of the watcher asks for. */
const askedFor = (events: Record<string, IndexedEvent[]>, { query }: ServiceRequest): IndexedEvent[] =>
  events[[...query.keys()][0]!.slice('returnValues.'.length)]!;

journey('A list of arrivals that takes minutes is read, and holds up no message', async ({ openWallet, sandbox }) => {
  const { indexing } = sandbox.services;
  const owner = newOwner('4711');
  const phone = await openWallet('android', { owner, hasClock: true });
  await see(phone, 'nothing in your wallet');
  await polls(1, phone, sandbox);
  await keepToasts(phone);
  const brand = await sandbox.brand('norelle');
  await brand.send(await brand.mint({ owner: owner.address }));
  const events = await listedEvents(sandbox, owner.address);

  const replies: ReadableStreamDefaultController<Uint8Array>[] = [];
  const send = (text: string, reply = replies.at(-1)!) => reply.enqueue(new TextEncoder().encode(text));
  indexing.fail(eventsRoute, (request) => {
    if (!request.query.has('returnValues._to')) return askedFor(events, request);
    const body = new ReadableStream({ start: (reply) => void replies.push(reply) });
    send(' ');
    return new Response(body);
  });
  const nextReply = (count: number) =>
    expect.poll(() => lookForNews(phone).then(() => replies.length), { interval: 500 }).toBe(count);
  await nextReply(1);
  await nextReply(2); // the first had ten seconds
  await phone.send('App', 'resume');
  await nextReply(3); // the second may have been cut off during a sleep, but goes on
  for (let seconds = 0; seconds < 120; seconds += 20) {
    send(' ', replies[1]);
    await phone.page.waitForTimeout(200);
    await phone.page.clock.fastForward(20_000);
  }
  await see(phone, 'You received a new message');
  expect(replies).toHaveLength(3);
  expect(await phone.page.getByText('You have received a new NFT').count()).toBe(0);

  send(JSON.stringify(events['_to']), replies[1]);
  replies[1]!.close();
  await see(phone, 'You have received a new NFT');
});

journey('What an index lists anew after it was rebuilt is no news', async ({ openWallet, sandbox }) => {
  const { indexing } = sandbox.services;
  const owner = newOwner('4711');
  const { account, mint } = await sandbox.brand('norelle');
  const { id } = await mint({ owner: owner.address });
  const chain = await sandbox.chain('norelle');
  const send = (name: string, ...args: unknown[]) => chain.send(account.privateKey, 'smartAsset', name, args);
  await send('recoverTokenToIssuer', id);
  await send('transferFrom', account.address, owner.address, id);
  const events = await listedEvents(sandbox, owner.address);
  expect(events).toMatchObject({ _to: { length: 2 }, _from: { length: 1 } });
  for (const event of Object.values(events).flat()) event.timestamp -= 30 * 24 * 60 * 60;

  indexing.fail(eventsRoute, () => []);
  const phone = await openWallet('android', { owner, hasClock: true });
  await phone.follow(`/tab/brand-list/product-detail/norelle/${id}`);
  await see(phone, 'You are the owner');
  await polls(1, phone, sandbox);
  await keepToasts(phone);
  let queries = 0;
  indexing.fail(eventsRoute, (request) => (queries++ < 3 ? askedFor(events, request) : []));
  await polls(2, phone, sandbox);
  await expect.poll(() => indexing.asked(ownedList).length).toBeGreaterThan(0);
  await phone.page.clock.fastForward(5000);
  expect(pathOf(phone)).toContain(`/norelle/${id}`);
  expect(await phone.page.locator('ion-toast').count()).toBe(0);
});

const giveWatch = async (owner: Address, { brand }: Sandbox) => (await brand('norelle')).mint({ owner });

journey.for<[string, (owner: Address, sandbox: Sandbox) => unknown, string]>([
  ['a certificate on another network', giveWatch, 'you have one NFT'],
  [
    'an indexing API that fails',
    (_owner, { services }) => services.indexing.fail(ownedList, 'no JSON'),
    'we could not check',
  ],
])('An import over a wallet without backup warns of %s', async ([, prepare, warning], { openWallet, sandbox }) => {
  const owner = newOwner();
  await prepare(owner.address, sandbox);
  const phone = await openWallet('iphone', { ...noBackup, owner, path: '/faq' });
  const { page } = phone;
  await unlock(phone, '/home-import');

  await page.getByRole('button', { name: 'Start import manually' }).click();
  await page.getByText(warning).waitFor();
  expect(page.url()).toContain('/home-import');

  await page.getByRole('button', { name: 'I know what I am doing' }).click();
  await enterWords(phone, otherPhrase);
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Confirm Import' }).click();
  await expect.poll(() => phraseOn(phone)).toBe(otherPhrase);
});

journey('An import warns of what has arrived since the user was asked', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  sandbox.services.badges.give(owner.address);
  const backup = { address: owner.address, type: 'icloud', date: 1, isBackedUp: true }; // gone from iCloud since
  const phone = await openWallet('iphone', { owner, preferences: { hasBackupStatusKey: JSON.stringify([backup]) } });
  const { page } = phone;
  const warning = page.getByRole('alertdialog', { name: 'Dangerous' });
  await unlock(phone, '/home-import');

  await page.getByRole('button', { name: 'Start import manually' }).click();
  await warning.getByRole('button', { name: 'I know what I am doing' }).click();
  await enterWords(phone, otherPhrase);
  await giveWatch(owner.address, sandbox);
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Confirm Import' }).click();

  await warning.getByText('you have one NFT').waitFor();
  expect(phraseOn(phone)).toBe(owner.phrase);
});

journey('A link straight to the recovery words does not get past the warning', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  await giveWatch(owner.address, sandbox);
  const phone = await openWallet('android', { ...noBackup, owner, path: '/faq' });
  const { page } = phone;
  await unlock(phone, '/backup-import');
  await enterWords(phone, otherPhrase);
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Confirm Import' }).click();

  const warning = page.getByRole('alertdialog', { name: 'Dangerous' });
  await warning.getByRole('button', { name: 'Cancel' }).click();
  await warning.waitFor({ state: 'detached' });
  expect(phraseOn(phone)).toBe(owner.phrase);
});

journey('An outage of the badge service says so, and Retry reads again', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  await breakBadges(owner.address, sandbox);
  const phone = await openWallet('android', { owner, hasClock: true });
  const { page } = phone;
  const { api } = sandbox.services;
  const message = page.getByText('Service unavailable!');
  const identityReads = () => api.asked('/identity/:network/:address').length;
  await see(phone, 'Copper Fox');
  await expect.poll(() => page.clock.fastForward(2000).then(identityReads)).toBe(4);
  await page.clock.fastForward(2000);
  expect(await message.count()).toBe(0); // the collection only lacks a name and a logo

  await tap(phone, /POAP/);
  await windTo(phone, 'Service unavailable!', 1000); // the wallet tries again before it says so

  api.heal();
  await page.getByRole('button', { name: 'Retry' }).click();

  await message.waitFor({ state: 'detached' });
  await page.locator('img[src*="name=POAP"]').first().waitFor({ state: 'attached' }); // the logo in the identity
});
