/*
 * Puts the wallet before an indexing API that lags, lists nothing or refuses, and checks that the
 * collection, the history and the brands' identities still follow the chain. Each test mints a
 * product, holds the API at a block with `stopAt` or replaces its answers with `fail`, and then
 * loads the page again or opens a product. What the phone kept from earlier visits and what the
 * chain says must then fill the gaps. The order of steps is the point: a block noted after a claim
 * or an event would already contain it.
 */
import { expect } from 'vitest';
import { ownedList } from './collection.ts';
import { keyOf, newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { blockOf, fallBehind } from './nodes.ts';
import { chooseFromMenu, openOwnBag, slideToClaim } from './passport.ts';
import { openLink, otherWallet, see, tap } from './wallet.ts';

journey.for(lookNames)(
  'While the indexing API is behind, a claimed product is in the collection, and a deleted one is gone (%s)',
  async (look, { openWallet, sandbox }) => {
    const flips = ['deletePassport', ...(looks[look].listFlips ?? [])];
    const { phone, bag } = await openOwnBag(openWallet, sandbox, { flips, hasClock: true });
    const { page } = phone;
    const watch = await (await sandbox.brand('mainnet')).mint();
    // The minting comes before this stop, the deletion and the claim after it. So the API's list
    // is wrong twice: it still has the bag and lacks the watch.
    await sandbox.services.indexing.stopAt(await sandbox.chain('mainnet'));
    const products = () => page.locator(looks[look].tiles).allInnerTexts();
    // Resolving against the current address keeps the origin and drops the path, so the wallet
    // starts at its root with what the phone has kept.
    const restart = () => page.goto(new URL('/?ionic:animated=false', page.url()).href);

    await chooseFromMenu(phone, 'Delete');
    await tap(phone, 'Delete');
    await see(phone, 'It seems that you have nothing in your wallet');
    await openLink(phone, watch.link);
    await see(phone, 'Slide to claim the NFT');
    // Has to be read before the slide. `fallBehind` gets this block below, and a later one could
    // include the claim.
    const beforeClaim = await blockOf(sandbox);
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');

    const catchUp = await fallBehind(sandbox, beforeClaim);
    await restart();
    // The exact list checks both halves at once: the claimed watch is there, and the deleted bag
    // has not come back.
    await expect.poll(products).toEqual(['Meridian 36']);
    // Ten seconds on, a fresh start must give the same list, so the result cannot rest on
    // something remembered for a moment only.
    await page.clock.fastForward(10_000);
    await restart();
    await expect.poll(products).toEqual(['Meridian 36']);
    catchUp();
    await tap(phone, 'Meridian 36');
    await see(phone, 'You are the owner');

    await phone.follow(`/tab/brand-list/product-detail/mainnet/${bag.id}/${bag.passphrase}/view`);
    await see(phone, "You can't get ownership");
  },
);

journey.for(lookNames)(
  'A claimed product and its brand’s name stay when another machine of the indexing API is behind, and refuses much (%s)',
  async (look, { openWallet, sandbox }) => {
    const { indexing } = sandbox.services;
    const { listFlips, single, tiles } = looks[look];
    const owner = newOwner();
    const copperFox = await sandbox.brand('mainnet', 'unapproved');
    await copperFox.mint({ owner: owner.address });
    const watch = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('android', { owner, flips: listFlips });
    const { page } = phone;
    // A tile's text has line breaks between its parts. Folding all white space into single spaces
    // gives one line for each tile to compare.
    const brands = async () => (await page.locator(tiles).allInnerTexts()).map((text) => text.replace(/\s+/g, ' '));
    /** Resolves once the collection has been read again. */
    const restart = async () => {
      // Empties the request log, so that the poll below counts identity requests of this start and
      // not of an earlier one.
      indexing.forget();
      await page.goto(new URL('/?ionic:animated=false', page.url()).href);
      await expect.poll(() => indexing.asked('/identity/:network/:issuer').length).toBeGreaterThan(0);
      await page.waitForLoadState('networkidle');
    };
    const beforeClaim = await blockOf(sandbox);
    await openLink(phone, watch.link);
    await see(phone, 'Slide to claim the NFT');
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');
    await restart();
    const all = [`Copper Fox Not verified ${single}`, `Halden & Roe ${single}`];
    await expect.poll(brands).toEqual(all);

    // Sets the API back to the block before the claim, after the phone has already seen and kept
    // the full collection.
    await indexing.stopAt(await sandbox.chain('mainnet'), beforeClaim);
    // Refused requests are still logged, which `restart` relies on: it waits for at least one
    // identity request.
    indexing.fail('/identity/:network/:issuer', 429);
    await restart();
    await restart(); // shows at once what the phone has kept
    await expect.poll(brands).toEqual(all);
  },
);

journey.for(lookNames)(
  'An indexing API that lists nothing costs nobody the collection, until the chain agrees (%s)',
  async (look, { openWallet, sandbox }) => {
    const { listFlips, tiles } = looks[look];
    const owner = newOwner();
    const watch = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const phone = await openWallet('iphone', { ...noBackup, owner, flips: listFlips, hasClock: true });
    const { page } = phone;
    // A backup of another wallet is what the offer to import would be about. That offer may show
    // only once the collection is truly empty.
    phone.memory.iCloud.set('backups', { [`backup-${otherWallet}-1700000000000`]: { mnemonic: 'sealed' } });
    await tap(phone, 'Backup later');
    const tile = page.locator(tiles).filter({ visible: true, hasText: /Halden & Roe|Meridian 36/ });
    await tile.waitFor();

    // An empty list is a successful answer, so the wallet cannot tell it from the truth by its
    // status.
    sandbox.services.indexing.fail(ownedList, () => []);
    await page.goto(new URL('/?ionic:animated=false', page.url()).href);
    await tile.waitFor();
    // Each poll winds the page's clock by two seconds, because the wallet's waiting times would
    // otherwise pass in real time.
    await expect
      .poll(() => page.clock.fastForward(2000).then(() => page.getByText('This list could not be refreshed').count()))
      .toBe(1);
    await tile.waitFor();
    expect(await page.getByText('Yes, import my backed up wallet').count()).toBe(0);

    const chain = await sandbox.chain('mainnet');
    // Now the chain itself says that the owner has nothing, so the same empty list becomes
    // believable after "Try again".
    await chain.send(keyOf(owner), 'smartAsset', 'transferFrom', [owner.address, otherWallet, watch.id]);
    await tap(phone, 'Try again');
    await see(phone, 'It seems that you have nothing in your wallet');
    await see(phone, 'Yes, import my backed up wallet');
  },
);

journey.for(lookNames)(
  'A newcomer keeps the product that was claimed yesterday while the indexing API lists nothing, and that slowly (%s)',
  async (look, { openWallet, sandbox }) => {
    const { listFlips, tiles } = looks[look];
    const owner = newOwner();
    const { account, mint } = await sandbox.brand('mainnet');
    const { id } = await mint({ owner: owner.address });
    const claim = { wallet: owner.address, network: 'mainnet', tokenId: String(id), issuer: account.address };
    // 86,400,000 milliseconds are 24 hours, so the claim counts as known since yesterday.
    const confirmedTransfers = JSON.stringify([{ ...claim, knownSince: Date.now() - 86_400_000 }]);
    const phone = await openWallet('android', {
      owner,
      flips: listFlips,
      preferences: { confirmedTransfers },
      hasClock: true,
    });
    const { page } = phone;
    const tile = page.locator(tiles).filter({ visible: true, hasText: /Halden & Roe|Meridian 36/ });
    await tile.waitFor();
    // The next start needs the saved collection, so the page must not be left before it has been
    // written.
    await expect.poll(() => phone.memory.preferences.get('lastCollection')).toContain(String(id));

    // Puts yesterday's record back, whatever the first start has made of it.
    phone.memory.preferences.set('confirmedTransfers', confirmedTransfers);
    const { indexing } = sandbox.services;
    indexing.forget();
    indexing.fail(ownedList, async () => {
      // By the answers to its other questions, the phone knows the time.
      const others = () => indexing.asked('/multichain/:chainType/contract/:contract/:event');
      await expect.poll(() => others().length, { timeout: 15_000 }).toBeGreaterThan(0);
      // A real half second in the test's process, which winding the page's clock does not shorten.
      // The empty list thus arrives after the other answers.
      await new Promise((resolve) => setTimeout(resolve, 500));
      return [];
    });
    // Collects each text that the polls below come across, since a message that shows only for a
    // while would be gone by the final check.
    const texts = new Set<string>();
    await page.goto(new URL('/?ionic:animated=false', page.url()).href);
    await expect
      .poll(async () => {
        // Small steps give the polls a chance to read the states in between.
        await page.clock.fastForward(500);
        texts.add(await page.locator('ion-tabs').innerText());
        return page.getByText('This list could not be refreshed').count();
      })
      .toBe(1);
    await tile.waitFor();
    expect([...texts].join()).not.toContain('nothing in your wallet');
  },
);

journey.for(lookNames)(
  'The owner can accept an event that the indexing API does not know yet (%s)',
  async (look, { openWallet, sandbox }) => {
    const { indexing } = sandbox.services;
    const chain = await sandbox.chain('mainnet');
    const { event, mint } = await sandbox.brand('mainnet');
    const owner = newOwner();
    const watch = await mint({ owner: owner.address });
    // Lies between the minting and the event, so a stop here leaves the API with the transfer but
    // without the event.
    const beforeEvent = await blockOf(sandbox);
    await event(watch);
    await indexing.stopAt(chain, 0n);
    const path = `/tab/brand-list/product-detail/mainnet/${watch.id}`;
    const phone = await openWallet('android', { owner, flips: looks[look].flips, path });
    await see(phone, 'You are the owner');

    await tap(phone, /^History/);
    await see(phone, 'Please check your connection'); // without a transfer it is no history

    await indexing.stopAt(chain, beforeEvent);
    await tap(phone, /^History/);
    await see(phone, look === 'legacy' ? 'Ownership received' : 'NFT received by');
    // In this look the event has to be opened from its entry before it can be accepted.
    if (look === 'redesigned') await phone.page.locator('app-history-modal app-list-item .icon-notif').click();
    await tap(phone, 'Accept');
    await expect.poll(() => chain.read('eventZerlin', 'eventsLength', [watch.id])).toBe(1n);
  },
);

journey.for([...lookNames, 'web'] as const)(
  'A brand that has renewed its identity is genuine before the indexing API knows of it (%s)',
  async (place, { openWallet, sandbox }) => {
    const isWeb = place === 'web';
    const look = looks[isWeb ? 'legacy' : place];
    const { mint, renewIdentity } = await sandbox.brand('mainnet');
    const { id, passphrase } = await mint();
    // Stops before the renewal, so the API goes on naming the old identity.
    await sandbox.services.indexing.stopAt(await sandbox.chain('mainnet'));
    await renewIdentity();

    const phone = isWeb
      ? await openWallet('browser', { host: 'mainnet.localhost', path: `/${id},${passphrase}` })
      : await openWallet('android', {
          owner: newOwner(),
          flips: look.flips,
          path: `/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/view`,
        });

    await see(phone, look.mark);
    // `count` does not wait, so it may come only after the mark of a genuine brand has been seen.
    expect(await phone.page.getByText('Not verified').count()).toBe(0);
  },
);
