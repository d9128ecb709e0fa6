/*
 * Exercises the menu on the passport of an item that the wallet owns: which entries it has, and
 * what each does on the chain, in the wallet and in the pages it opens. `openOwnBag` prepares the
 * phone and the bag, `chooseFromMenu` picks an entry, and `openedPage` reads the address handed to
 * the browser with its token. Failures are placed on the simulated node just before the tap that
 * should meet them, mostly for a single transaction. The last journeys move the clock to check
 * when the PIN is asked for again and when an open dialog must vanish.
 */
import { deployment } from '@zerlin/deployment';
import type { Phone } from '@zerlin/sandbox/phone';
import { claimsOf, type Claims } from '@zerlin/sandbox/services/access-token';
import { expect } from 'vitest';
import { journey } from './journey.ts';
import { looks, startTransferToAddress, type LookName } from './looks.ts';
import { chooseFromMenu, openOwnBag, type OwnBag } from './passport.ts';
import {
  enterPin,
  loaderGone,
  lookForNews,
  openedAddresses,
  otherWallet,
  outlastToasts,
  pressBackKey,
  see,
  tap,
} from './wallet.ts';

const repair = { type: 'repairLink', title: 'Have it repaired', url: `${deployment.brandWebsite}/repair` };

/** The page that was opened last, with what its access token says. */
async function openedPage(phone: Phone, count = 1): Promise<{ page: string; token: Claims }> {
  // Exactly this many pages must have been opened since the start, so one page too many fails as
  // well.
  await expect.poll(() => openedAddresses(phone).length, { timeout: 10_000 }).toBe(count);
  // An opened address may be relative, so it is resolved against the page of the wallet.
  const url = new URL(openedAddresses(phone).at(-1)!, phone.page.url());
  // Only origin and path are returned, so that a comparison does not depend on the query, which
  // carries the token.
  return { page: url.origin + url.pathname, token: claimsOf(url.searchParams.get('zerlinAccessToken')!) };
}

const usual = ['Prove', 'Transfer', 'Show'];
const flipped = ['Resell', 'Declare missing', 'Delete'];
const backUp = { ...repair, title: 'Back up my wallet' };
/**
 * Its address is not a web page, so "Call us" is missing from the entries expected below although
 * the brand supplies it.
 */
const noWebPage = { ...repair, title: 'Call us', url: 'brandapp://repair' };

journey.for<[string, OwnBag, string[]]>([
  ['flips off', { kind: 'labelled', flips: [] }, usual],
  ['a forger’s link', { kind: 'labelled', flips: [], links: [repair], isForged: true }, usual],
  // It has a custodial wallet too, which would get the recovery phrase.
  ['a brand that is not approved', { kind: 'unapproved', flips: [], links: [backUp] }, usual],
  [
    'flips on, and the brand’s links',
    { links: [repair, noWebPage] },
    [...usual, ...flipped, 'Sharing my wallet', 'Have it repaired'],
  ],
])('The menu with %s', async ([, own, entries], { openWallet, sandbox }) => {
  const { phone } = await openOwnBag(openWallet, sandbox, own);
  await tap(phone, 'More actions');
  await see(phone, 'Transfer');

  // Compares the whole list, so an additional entry or another order fails too.
  expect(await phone.page.locator('ion-popover button').allInnerTexts()).toEqual(entries);
});

journey('An item is declared missing, and found again', async ({ openWallet, sandbox }) => {
  // The bag lives on polygon, so the chain read below and the token checked later must both name
  // that network.
  const { phone, bag } = await openOwnBag(openWallet, sandbox, { network: 'polygon', hasClock: true });
  const { id } = bag;
  const chain = await sandbox.chain('polygon');
  const isMissing = () => chain.read('lost', 'isMissing', [id]);
  const toggle = phone.page.getByRole('switch', { name: 'My item is missing' });
  const banner = phone.page.getByText('This item has been declared lost');
  /** How often the brand was allowed to write to the owner. The first time is when the certificate is made. */
  const leaves = async (): Promise<number> =>
    (await chain.logs('whitelist', 'WhitelistedAddressAdded')).filter(({ args }) => Number(args['_tokenId']) === id)
      .length;

  await chooseFromMenu(phone, 'Declare missing');
  // Refuses just one transaction, so the next attempt meets a working node again.
  chain.front.fail('eth_sendRawTransaction', new Error('refused'), 1);
  await toggle.click();
  await see(phone, 'An error occured');
  await loaderGone(phone);
  expect(await toggle.isChecked()).toBe(false);
  // After the refusal nothing may have changed: no status on the chain, no banner and no page of
  // the brand.
  expect([await isMissing(), await banner.count(), openedAddresses(phone)]).toEqual([false, 0, []]);

  // The chain takes the status, but not the leave that the brand's service needs.
  const refuseSecond = ({ body }: { body: unknown }) => {
    // Runs for the first transaction: it arranges for the following one to be refused, then hands
    // its own to the chain. The status is thus saved and the leave is not.
    chain.front.fail('eth_sendRawTransaction', new Error('refused'), 1);
    return chain.answer('eth_sendRawTransaction', (body as { params: unknown[] }).params);
  };
  chain.front.fail('eth_sendRawTransaction', refuseSecond, 1);
  await toggle.click();
  // The brand's page opens even though the leave was refused, with a token for this certificate on
  // its network.
  expect(await openedPage(phone)).toMatchObject({
    page: `${deployment.brandWebsite}/missing`,
    token: { chain: 'polygon', sub: 'certificate', subId: id },
  });
  await loaderGone(phone);
  // The one leave is that from the making of the certificate; the refused one has added none.
  expect([await isMissing(), await toggle.isChecked(), await leaves()]).toEqual([true, true, 1]);
  await tap(phone, 'Close');
  await banner.waitFor();
  await outlastToasts(phone);

  await chooseFromMenu(phone, 'Declare missing', { isLocked: false });
  await toggle.click();
  expect((await openedPage(phone, 2)).page).toBe(`${deployment.brandWebsite}/missing/unmissing`);
  expect([await isMissing(), await banner.count()]).toEqual([false, 0]);

  // From here on the phone reports that it could not open an address, while the transactions still
  // succeed.
  phone.plugins['AppLauncher']!['openUrl'] = () => ({ completed: false });
  await toggle.click();
  await see(phone, 'The status is saved, but the brand’s page could not be opened.');
  await loaderGone(phone);
  // The count has grown from 1 to 2 over the last two changes of the status, now that leaves are
  // accepted.
  expect([await isMissing(), await leaves()]).toEqual([true, 2]);

  // The node keeps the next transaction back for longer than the owner waits.
  let heldBack: unknown[] = [];
  // Keeps the signed transaction and answers with something shaped like a hash, 64 digits after
  // `0x`. The wallet takes it as sent while the chain has not seen it.
  const holdBack = ({ body }: { body: unknown }) => {
    heldBack = (body as { params: unknown[] }).params;
    return `0x${'0'.repeat(64)}`;
  };
  chain.front.fail('eth_sendRawTransaction', holdBack, 1);
  chain.front.fail('eth_getTransactionByHash', 'silent'); // or the wallet sends it again
  await toggle.click();
  await expect.poll(() => heldBack.length).toBe(1);
  await pressBackKey(phone); // closes nothing that is being sent
  // `runFor` fires every timer that falls due in these 90 seconds, so repeated checks run as they
  // would for a waiting owner. A `fastForward` would fire each timer at most once.
  await phone.page.clock.runFor(90_000);
  await see(phone, 'The new status is not confirmed yet');
  await tap(phone, 'OK');
  // The switch keeps showing the last confirmed status, which is still missing.
  expect(await toggle.isChecked()).toBe(true);
  // Now the chain gets the transaction that was kept back, and the switch must follow without
  // another tap.
  await chain.answer('eth_sendRawTransaction', heldBack);
  // Each attempt advances the clock by two seconds before it reads the switch, which drives the
  // wallet's own checks.
  await expect.poll(() => phone.page.clock.fastForward(2000).then(() => toggle.isChecked())).toBe(false);
  expect(await banner.count()).toBe(0);
});

journey('A deleted certificate is gone from the collection at once', async ({ openWallet, sandbox }) => {
  const { phone, bag } = await openOwnBag(openWallet, sandbox, { device: 'iphone', hasClock: true });
  const chain = await sandbox.chain('mainnet');

  await chooseFromMenu(phone, 'Delete');
  chain.front.fail('eth_sendRawTransaction', new Error('refused'), 1);
  await tap(phone, 'Delete');
  await see(phone, 'An error occured');
  // The passport stays open after a refused deletion, so the owner can try again.
  await see(phone, 'You are the owner');
  await outlastToasts(phone);

  await chooseFromMenu(phone, 'Delete', { isLocked: false });
  sandbox.services.indexing.fail('/multichain/:chainType/contract/:contract/:event', 500); // the watcher stays blind
  await tap(phone, 'Delete');
  // Requests for events fail at this point, so the empty collection cannot be owed to them.
  await see(phone, 'It seems that you have nothing in your wallet');
  // Deletion sends the certificate to the burn address. The pattern accepts any number of zeros
  // but insists on the mixed case of `dEaD`.
  expect(await chain.read('smartAsset', 'ownerOf', [bag.id])).toMatch(/^0x0+dEaD$/);
});

journey('A deletion that takes long closes the passport once it is done', async ({ openWallet, sandbox }) => {
  const { phone } = await openOwnBag(openWallet, sandbox, { hasClock: true });
  const chain = await sandbox.chain('mainnet');

  await chooseFromMenu(phone, 'Delete');
  // Transactions are accepted but wait until `mine` is called.
  await chain.mineEachTransaction(false);
  await tap(phone, 'Delete');
  // A request for the receipt shows that the transaction is out; moving the clock earlier could
  // let the time pass before the waiting has begun.
  await expect.poll(() => chain.front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);
  await phone.page.clock.runFor(100_000);
  await see(phone, 'The deletion is not confirmed yet');
  await tap(phone, 'OK');
  await see(phone, 'You are the owner');

  // The passport is still open from before, and it has to close by itself once the deletion is
  // mined and noticed.
  await chain.mine();
  await lookForNews(phone);
  await see(phone, 'It seems that you have nothing in your wallet');
});

journey('The reseller’s site opens once it may write to the owner', async ({ openWallet, sandbox }) => {
  const { phone, bag } = await openOwnBag(openWallet, sandbox);
  const { front } = await sandbox.chain('mainnet');

  front.fail('eth_sendRawTransaction', new Error('refused'), 1);
  await chooseFromMenu(phone, 'Resell');
  await see(phone, 'Oh noo');
  await loaderGone(phone);
  // Without the leave on the chain, the reseller's site must not open at all.
  expect(openedAddresses(phone)).toEqual([]);

  await chooseFromMenu(phone, 'Resell', { isLocked: false });
  await openedPage(phone);
  // Fetches the address as the browser would, to see that the site recognises the bag from it.
  const site = await fetch(new URL(openedAddresses(phone)[0]!, phone.page.url()));
  expect(await site.text()).toContain(`Resell your item ${bag.id}`);
});

journey(
  'A repair link opens with a token, over a menu that stays, from which the card opens',
  async ({ openWallet, sandbox }) => {
    const { phone, bag } = await openOwnBag(openWallet, sandbox, { links: [repair] });

    await chooseFromMenu(phone, repair.title);
    expect(await openedPage(phone)).toMatchObject({ page: repair.url, token: { subId: bag.id } });
    await loaderGone(phone);

    // Tapped without opening the menu again: it has to be there still after the repair page was
    // opened.
    await tap(phone, 'Show');
    await phone.page.waitForURL(`**/product-detail/mainnet/${bag.id}/myCertificate*`);
    await phone.page.locator('ion-popover').waitFor({ state: 'detached' });
  },
);

journey('The wallet is shared with a brand that keeps wallets', async ({ openWallet, sandbox }) => {
  const { phone } = await openOwnBag(openWallet, sandbox);

  await chooseFromMenu(phone, 'Sharing my wallet');
  await see(phone, 'wallet to Halden & Roe');
  await phone.sleep(60);
  await tap(phone, 'Share my wallet');
  await enterPin(phone);
  await see(phone, 'Now tap the button again to confirm');
  // The PIN alone shares nothing; the address is opened only by the second tap on the button.
  expect(openedAddresses(phone)).toEqual([]);
  await tap(phone, 'Share my wallet');
  await expect
    .poll(() => openedAddresses(phone))
    .toEqual([expect.stringContaining(`${deployment.brandWebsite}/wallet?`)]);
});

journey(
  'Prove and Transfer make a link each, and the back key closes just the menu',
  async ({ openWallet, sandbox }) => {
    const { phone, bag } = await openOwnBag(openWallet, sandbox);
    const chain = await sandbox.chain('mainnet');
    const keyFor = (access: number) => chain.read('smartAsset', 'tokenHashedAccess', [bag.id, access]);
    // The numbers by which the contract tells the two kinds of access key apart.
    const [request, proof] = [1, 2];
    // Read before either link is made, as a new link shows only in a key that differs from these.
    const former = { request: await keyFor(request), proof: await keyFor(proof) };

    await tap(phone, 'More actions');
    await see(phone, 'Transfer');
    await pressBackKey(phone);
    await phone.page.locator('ion-popover').waitFor({ state: 'detached' });
    await see(phone, 'You are the owner');

    await chooseFromMenu(phone, 'Prove');
    await expect.poll(() => keyFor(proof)).not.toBe(former.proof);
    // Proving must leave the key for transfers alone, or it would disturb a link for a transfer
    // made earlier.
    expect(await keyFor(request)).toBe(former.request);
    await tap(phone, 'Close');
    await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
    await chooseFromMenu(phone, 'Transfer', { isLocked: false });
    await expect.poll(() => keyFor(request)).not.toBe(former.request);
  },
);

// With `isLocked: false` the PIN is left to the journey, which first dismisses the PIN page and
// enters the PIN only on the second try.
journey.for<[LookName, text: string, open: (phone: Phone) => Promise<void>]>([
  ['legacy', 'My item is missing', (phone) => chooseFromMenu(phone, 'Declare missing', { isLocked: false })],
  ['legacy', 'This action is irreversible', (phone) => chooseFromMenu(phone, 'Delete', { isLocked: false })],
  ['redesigned', 'Transfer to any address', (phone) => tap(phone, /^Transfer$/)],
])(
  'A dialog that takes its time begins with the PIN if that is no longer fresh (%s, "%s")',
  async ([look, text, open], { openWallet, sandbox }) => {
    const flips = look === 'legacy' ? undefined : looks[look].flips;
    const { phone } = await openOwnBag(openWallet, sandbox, { flips, hasClock: true });
    const pinPage = phone.page.locator('app-auth');
    // Showing a code settles the PIN once, and the time until it goes stale is measured from
    // there.
    await looks[look].showCode(phone, 'Prove');
    await tap(phone, 'Close');
    await phone.page.locator('ion-modal').waitFor({ state: 'detached' });

    // Two minutes and one second, after which the PIN must be asked for before the dialog shows.
    await phone.page.clock.fastForward('02:01');
    await open(phone);
    await pinPage.waitFor();
    await pressBackKey(phone);
    await pinPage.waitFor({ state: 'detached' });
    // Leaving the PIN page with the back key must not reveal the dialog behind it.
    expect(await phone.page.getByText(text).count()).toBe(0);

    if (look === 'legacy') await pressBackKey(phone); // the menu is still open
    await phone.page.locator('ion-popover').waitFor({ state: 'detached' });
    await open(phone);
    await enterPin(phone);
    await see(phone, text);
    // The dialog survives 270 seconds after a fresh PIN; the last journey expects dialogs to be
    // gone after 300.
    await phone.page.clock.fastForward('04:30');
    await see(phone, text);
    // The rest concerns the form for an address, which just the redesigned row reaches.
    if (look === 'legacy') return;

    await tap(phone, text);
    // The PIN was entered 270 seconds ago, so it is due again before the form opens.
    await enterPin(phone);
    await phone.page.getByRole('textbox', { name: 'To' }).fill(otherWallet);
    await phone.page.clock.fastForward('04:30');
    // What was typed must outlast the wait, so the form may not be closed or built anew in the
    // meantime.
    expect(await phone.page.getByRole('textbox', { name: 'To' }).inputValue()).toBe(otherWallet);
  },
);

/**
 * Matches a code that is ready. The last journey also compares with this constant to tell codes
 * from dialogs that decide something.
 */
const code = 'lib-link-code .ready';
const choose = (entry: string) => (phone: Phone) => chooseFromMenu(phone, entry);

// After the look, a row lists pairs: how to open a dialog, and an element that proves its content
// is there.
journey.for<[LookName, ...[open: (phone: Phone) => Promise<void>, content: string][]]>([
  [
    'legacy',
    [choose('Prove'), code],
    [choose('Transfer'), code],
    [choose('Declare missing'), 'ion-toggle'],
    [choose('Delete'), 'ion-button'],
  ],
  [
    'redesigned',
    [(phone) => looks.redesigned.showCode(phone, 'Prove'), code],
    [(phone) => looks.redesigned.showCode(phone, 'Transfer'), code],
    [(phone) => startTransferToAddress(phone, otherWallet), 'input'],
  ],
])(
  'Whoever picks up the phone later finds no code and no dialog of the owner, in the %s look',
  async ([look, ...dialogs], { openWallet, sandbox }) => {
    const flips = look === 'legacy' ? undefined : looks[look].flips;
    const { phone } = await openOwnBag(openWallet, sandbox, { flips, hasClock: true });
    // The PIN page is a modal as well, so it is left out; otherwise it would be taken for the
    // owner's dialog.
    const modal = phone.page.locator('ion-modal').filter({ hasNot: phone.page.locator('app-auth') });

    for (const [open, content] of dialogs) {
      await open(phone); // each time it asks for the PIN
      await modal.locator(content).first().waitFor();
      // The owner may show a code for longer, but only whoever has just entered the PIN may decide.
      await (content === code ? phone.sleep(60) : phone.page.clock.fastForward('05:00'));
      // Must be gone before the next round, which opens another dialog on the same passport and
      // has to find a PIN page again.
      await modal.waitFor({ state: 'detached' });
    }
  },
);
