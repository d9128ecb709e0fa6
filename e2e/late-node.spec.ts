/*
 * Checks that the wallet stands by what it already knows when the node lags or is silent. All
 * tests but the last note the current block, act in the wallet, set the node behind that block and
 * look again. The block has to be noted before the action, or the node would still know of it. The
 * last test holds the node's answers back instead, while the product changes hands on the chain.
 */
import type { Certificate } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { toFunctionSelector } from 'viem';
import { expect } from 'vitest';
import { giveWatchWithEvent } from './collection.ts';
import { keyOf, newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { blockOf, fallBehind } from './nodes.ts';
import { chooseFromMenu, openOwnBag, openPassport, slideToClaim } from './passport.ts';
import { enterPin, loaderGone, openedAddresses, otherWallet, pathOf, see, tap, windTo } from './wallet.ts';

/**
 * Data of a contract call begins with this selector, so it tells the question about a missing
 * product from other calls.
 */
const isMissing = toFunctionSelector('isMissing(uint256)');

/** Opens the passport anew. */
async function visit(phone: Phone, { id }: Certificate): Promise<void> {
  // The collection is opened in between, and the old passport has to be gone, or the texts that a
  // test looks for next could still be those of the earlier visit.
  await phone.follow('/tab/brand-list');
  await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
  await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}`);
}

journey('A missing product stays so for its owner, though the node is behind that', async ({ openWallet, sandbox }) => {
  const { phone, bag } = await openOwnBag(openWallet, sandbox, { hasClock: true });
  const { page } = phone;
  const toggle = page.getByRole('switch', { name: 'My item is missing' });
  const beforeLoss = await blockOf(sandbox);
  await chooseFromMenu(phone, 'Declare missing');
  await toggle.click();
  await expect.poll(() => openedAddresses(phone).length).toBe(1);
  await loaderGone(phone);
  await tap(phone, 'Close');

  await fallBehind(sandbox, beforeLoss);
  const { front } = await sandbox.chain('mainnet');
  // The calls made so far must not count: isAsked is to be met by one that follows the resume.
  front.forget();
  await phone.send('App', 'pause');
  await phone.send('App', 'resume');
  // The selector includes its 0x, so it matches where call data begins and not somewhere inside
  // longer data.
  const isAsked = () => front.asked('eth_call').some(({ body }) => JSON.stringify(body).includes(isMissing));
  // The page runs on a clock that the test moves, so each try winds it on by one second until the
  // wallet asks the node again.
  await expect.poll(() => page.clock.fastForward(1000).then(isAsked)).toBe(true);
  // This is real time, for the node's old answer to arrive and have its effect. Without it the
  // next line could pass on the text that was there before.
  await page.waitForTimeout(500);
  await see(phone, 'This item has been declared lost');

  await visit(phone, bag);
  await see(phone, 'This item has been declared lost');
  await chooseFromMenu(phone, 'Declare missing', { isLocked: false });
  expect(await toggle.isChecked()).toBe(true);
});

journey.for(lookNames)(
  'A code that its owner opens again is the same, though the node is behind it (%s)',
  async (look, { openWallet, sandbox }) => {
    const { flips, showCode } = looks[look];
    const { phone } = await openOwnBag(openWallet, sandbox, { flips });
    const code = phone.page.locator('lib-link-code .ready');
    const beforeCode = await blockOf(sandbox);
    await showCode(phone, 'Transfer');
    await code.waitFor();
    await tap(phone, 'Close');
    // The first code has to disappear, or the wait after the second opening would be met by it.
    await code.waitFor({ state: 'detached' });

    await fallBehind(sandbox, beforeCode);
    await showCode(phone, 'Transfer', { isLocked: false });
    await code.waitFor();
    // Two openings, yet one transaction: the second showed the code of the first instead of
    // registering another.
    expect((await sandbox.chain('mainnet')).front.asked('eth_sendRawTransaction')).toHaveLength(1);
  },
);

journey.for(lookNames)(
  'A claimed product is the owner’s on the next visit, though the node is behind the claim (%s)',
  async (look, { openWallet, sandbox }) => {
    const watch = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('android', { owner: newOwner(), flips: looks[look].flips });
    await openPassport(phone, watch);
    const beforeClaim = await blockOf(sandbox);
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');

    await fallBehind(sandbox, beforeClaim);
    await visit(phone, watch);
    await see(phone, looks[look].mark);
    await see(phone, 'You are the owner');
  },
);

journey.for(lookNames)(
  'An accepted event is not offered again, though the node is behind that (%s)',
  async (look, { openWallet, sandbox }) => {
    const owner = newOwner();
    const watch = await giveWatchWithEvent(owner.address, sandbox);
    const path = `/tab/brand-list/product-detail/mainnet/${watch.id}`;
    const phone = await openWallet('android', { owner, flips: looks[look].flips, path });
    const { page } = phone;
    const pending = page.locator('app-history-modal app-list-item .icon-notif');
    const accept = page.getByRole('button', { name: 'Accept', exact: true });
    const beforeAnswer = await blockOf(sandbox);
    await tap(phone, /^History/);
    // In the redesigned look the entry has to be opened before its button for accepting can be
    // clicked.
    if (look === 'redesigned') await pending.click();
    await accept.click();
    await see(phone, look === 'legacy' ? 'Event is accepted' : /^Accepted$/);
    await tap(phone, 'Close');
    // The pattern used above also matches a name that goes on after "History". The exact name is
    // there only when nothing follows it, so the button no longer announces an event.
    await page.getByRole('button', { name: 'History', exact: true }).waitFor();

    await fallBehind(sandbox, beforeAnswer);
    await visit(phone, watch);
    await see(phone, 'You are the owner');
    await tap(phone, /^History/);
    // A history that is still loading has no button and no pending entry either. One entry has to
    // be seen first, or the two zeros below would prove nothing.
    await see(phone, look === 'legacy' ? 'Ownership received' : 'NFT received by');
    expect([await accept.count(), await pending.count()]).toEqual([0, 0]);
  },
);

journey.for(lookNames)(
  'A product that was given back stays so for its former owner, though the node and the index are behind (%s)',
  async (look, { openWallet, sandbox }) => {
    const { indexing } = sandbox.services;
    const owner = newOwner('4711');
    const { account, mint, products } = await sandbox.brand('mainnet');
    // The address is that of the brand's own account, so the transfer gives the product back to
    // the brand.
    const url = `zerlin:transferFrom?params=%certificateId%,${account.address}`;
    const content = { ...products.bag, externalContents: [{ type: 'website', title: 'Give it back', url }] };
    const bag = await mint({ owner: owner.address, content, published: true });
    // The index stops before the return, so later neither it nor the node can tell the wallet
    // about the new owner.
    await indexing.stopAt(await sandbox.chain('mainnet'));
    const path = `/tab/brand-list/product-detail/mainnet/${bag.id}`;
    const phone = await openWallet('android', { owner, flips: looks[look].flips, path, hasClock: true });
    const beforeReturn = await blockOf(sandbox);
    await tap(phone, 'Give it back');
    await enterPin(phone);
    await phone.page.locator('ion-alert').getByRole('button', { name: 'Transfer' }).click();
    // The wallet leaves the passport after the transfer, so this keeps the node from being set
    // back in the middle of it.
    await phone.page.waitForURL((address) => address.pathname !== path);

    await fallBehind(sandbox, beforeReturn);
    await visit(phone, bag);
    await tap(phone, 'Give it back');
    await see(phone, 'You need to be the owner');
    // The refusal above had to come without the index. Only from here on can the history show the
    // transfer.
    indexing.catchUp();
    await windTo(phone, 'You have transferred a NFT', 1000);
    expect(pathOf(phone)).toBe(path);
  },
);

journey.for(lookNames)(
  'A product of the collection opens though the node keeps silent, and then has the owner that the node names (%s)',
  async (look, { openWallet, sandbox }) => {
    const { indexing } = sandbox.services;
    const { flips = [], listFlips = [], mark, tiles } = looks[look];
    const owner = newOwner();
    const { id } = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const chain = await sandbox.chain('mainnet');
    const phone = await openWallet('android', { owner, flips: [...flips, ...listFlips] });
    const tile = phone.page.locator(tiles).filter({ hasText: 'Meridian 36' });
    // The collection has to list the product while the user still owns it, before the index stops
    // and the product moves on.
    await tile.waitFor();
    await indexing.stopAt(chain);
    // The transfer is signed with the owner's key outside the wallet, so the wallet itself has not
    // taken part in it.
    await chain.send(keyOf(owner), 'smartAsset', 'transferFrom', [owner.address, otherWallet, id]);
    // With the index failing on this question, the node is left to name the new owner.
    indexing.fail('/nft/:network/ownerOf/:id', 500);
    let answer!: () => void;
    chain.front.fail('*', { late: new Promise<void>((resolve) => (answer = resolve)) });

    await tile.click();
    // The node has not answered yet, so this can only come from what the wallet knew before the
    // tap.
    await see(phone, 'You are the owner');
    await see(phone, mark);

    chain.front.heal();
    answer();
    // The text has to go once the node names the other wallet, while the mark below shows that the
    // passport itself stays open.
    await phone.page.getByText('You are the owner').waitFor({ state: 'detached' });
    await see(phone, mark);
  },
);
