/*
 * Checks that the wallet, after an outdated answer from the index, the node or the brand's server,
 * comes to the right one by itself. The sandbox is made to lag first; then the page's clock is
 * wound, and requests are counted from the last `forget`. Where a journey watches for changes, it
 * begins once the page has settled, and demands that asking again in vain leaves the page
 * untouched. After that the sandbox recovers, and the new content has to appear.
 */
import type { Phone } from '@zerlin/sandbox/phone';
import { encodeFunctionData, parseAbi, toHex } from 'viem';
import { privateKeyToAddress } from 'viem/accounts';
import { expect } from 'vitest';
import { messageList, ownedList } from './collection.ts';
import { keyOf, newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks, type LookName } from './looks.ts';
import { fallBehind } from './nodes.ts';
import { loaderGone, lookForNews, see, tap, windTo } from './wallet.ts';

/** Collects each change of the page that a user could see or hear. */
async function watchChanges({ page }: Phone, selector = 'app-product-detail'): Promise<() => Promise<string[]>> {
  // The list lives on the page's `window`, since a function given to `evaluate` can't share
  // variables with the test. The selector must already match, or `observe` throws. Attributes are
  // not observed, so a mere change of class goes unnoticed.
  await page.evaluate((selector) => {
    const changes: string[] = [];
    Object.assign(window, { changes });
    new MutationObserver((records) => {
      for (const { type, target, addedNodes, removedNodes } of records) {
        // Comment nodes show nothing, so a record that adds or removes nothing else is skipped. A
        // change of text has no nodes at all, and counts by its type.
        const nodes = [...addedNodes, ...removedNodes].filter(({ nodeType }) => nodeType !== Node.COMMENT_NODE);
        if (type === 'childList' && !nodes.length) continue;
        // With `characterData` the target is a text node, which has no `closest`, so the search
        // for a class starts at its parent.
        const element = target instanceof Element ? target : target.parentElement!;
        changes.push(`${type} ${element.closest('[class]')?.outerHTML.slice(0, 200)}`);
      }
    }).observe(document.querySelector(selector)!, { childList: true, characterData: true, subtree: true });
  }, selector);
  return () => page.evaluate(() => (window as unknown as { changes: string[] }).changes);
}

const listFlipsOf = (look: LookName): string[] | undefined =>
  look === 'redesigned' ? [...looks.redesigned.listFlips!, 'newNotificationsPage'] : undefined;

journey.for(lookNames)(
  'A product and a message that are announced before the lists have them appear by themselves (%s)',
  async (look, { openWallet, sandbox }) => {
    const { indexing } = sandbox.services;
    const owner = newOwner();
    const phone = await openWallet('android', { owner, flips: listFlipsOf(look), hasClock: true });
    await see(phone, 'nothing in your wallet');

    // Before anything is sent, both lists are fixed to an empty answer, so the news is sure to be
    // ahead of them.
    for (const list of [ownedList, messageList]) indexing.fail(list, () => []);
    const brand = await sandbox.brand('mainnet');
    await brand.send(await brand.mint({ owner: owner.address }));
    await lookForNews(phone);
    await see(phone, 'You have received a new NFT');
    await windTo(phone, 'You received a new message', 1000);
    // Shows that the lists have stayed behind. Otherwise what appears later would prove nothing
    // about catching up.
    await see(phone, 'nothing in your wallet');

    indexing.heal();
    await windTo(phone, 'Halden & Roe', 5000);
    await phone.page.getByRole('tab', { name: 'Notif' }).click();
    await windTo(phone, 'Meridian 36', 5000);
  },
);

journey.for(lookNames)(
  'Whoever returns to an empty wallet sees no change, online or not, until something has come (%s)',
  async (look, { openWallet, sandbox }) => {
    const { indexing } = sandbox.services;
    const owner = newOwner();
    const phone = await openWallet('android', { owner, flips: listFlipsOf(look), hasClock: true });
    const { page } = phone;
    await see(phone, 'nothing in your wallet');
    await expect.poll(() => indexing.asked(messageList).length).toBeGreaterThan(0);

    const changes = await watchChanges(phone, 'ion-router-outlet');
    const comeBack = async () => {
      indexing.forget();
      await phone.sleep(10);
      await page.clock.fastForward(1000);
    };
    await comeBack();
    await expect.poll(() => indexing.asked(ownedList).length).toBeGreaterThan(1);
    let refused = 0;
    // Aborted requests never reach the sandbox, whose `asked` can't count them, so the route
    // counts for itself.
    await page.route('**/multichain/**', (route) => {
      refused++;
      return route.abort('internetdisconnected');
    });
    await comeBack();
    await expect.poll(() => refused).toBeGreaterThan(2);
    // That nothing happens can't be polled for. The page gets a second of real time, which its
    // wound clock doesn't shorten, to draw what the refusals might cause.
    await page.waitForTimeout(1000);
    expect(await changes()).toEqual([]);

    await page.unroute('**/multichain/**');
    indexing.fail('/multichain/:chainType/contract/:contract/:event', () => []); // no news
    await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    await comeBack();
    await windTo(phone, 'Halden & Roe', 2000);
  },
);

journey.for(lookNames)(
  'A product that has just come is the owner’s once the node knows it (%s)',
  async (look, { openWallet, sandbox }) => {
    const { flips = [], listFlips = [] } = looks[look];
    const owner = newOwner('4711');
    const { account, mint } = await sandbox.brand('mainnet');
    // Minted before the node falls behind, so that the node knows the product but not the transfer
    // that follows.
    const { id } = await mint();
    const phone = await openWallet('android', {
      owner,
      flips: look === 'redesigned' ? [...flips, ...listFlips] : undefined,
      hasClock: true,
    });
    const { page } = phone;
    await see(phone, 'nothing in your wallet');

    const catchUp = await fallBehind(sandbox);
    const chain = await sandbox.chain('mainnet');
    await chain.send(account.privateKey, 'smartAsset', 'transferFrom', [account.address, owner.address, id]);
    await lookForNews(phone);
    await see(phone, 'Meridian 36');
    await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}`);
    await see(phone, looks[look].mark);
    if (look === 'legacy') await see(phone, "You can't get ownership");
    await loaderGone(phone);

    const changes = await watchChanges(phone);
    // The encoded call is `0x`, 8 digits for the function and 64 for the id, so id 12 ends in
    // `0c`. It is found in a single call or a batch, but not inside a multicall, where the `0x`
    // would be missing.
    const ownerOf = encodeFunctionData({ abi: parseAbi(['function ownerOf(uint256)']), args: [BigInt(id)] });
    const reads = () => chain.front.asked('eth_call').filter(({ body }) => JSON.stringify(body).includes(ownerOf));
    // Drops the reads made while the page was loading. The poll then proves that the owner was
    // asked for again; without it, a page that had stopped asking would pass as unchanged.
    chain.front.forget();
    await page.clock.fastForward(5000);
    await expect.poll(() => reads().length).toBeGreaterThan(0);
    await page.waitForTimeout(1000);
    expect(await changes()).toEqual([]);

    catchUp();
    await windTo(phone, 'You are the owner', 5000);
  },
);

journey.for([...lookNames, 'web'] as const)(
  'A product is genuine again once its brand’s server has the new content, too (%s)',
  async (place, { openWallet, sandbox }) => {
    const isWeb = place === 'web';
    const look = looks[isWeb ? 'legacy' : place];
    const { mint, products, update } = await sandbox.brand('mainnet');
    const certificate = await mint({ content: products.bag });
    const { issuer } = sandbox.services;
    issuer.fail('update.read', new Error('There is no such update'));
    await update(certificate, { ...products.bag, name: 'Corso II' });

    const { id, passphrase } = certificate;
    const phone = isWeb
      ? await openWallet('browser', { host: 'mainnet.localhost', path: `/${id},${passphrase}`, hasClock: true })
      : await openWallet('android', { owner: newOwner(), flips: look.flips, hasClock: true });
    if (!isWeb) await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/requestOwnership`);
    await see(phone, 'Not verified');
    await see(phone, 'Transparency');
    await loaderGone(phone);

    const changes = await watchChanges(phone);
    issuer.forget();
    await phone.page.clock.fastForward(5000);
    await expect.poll(() => issuer.asked('certificate.read').length).toBe(1);
    await phone.page.waitForTimeout(1000);
    expect(await changes()).toEqual([]);

    // The dialog repeats the verdict and is left open while the server recovers, so the count of
    // zero at the end covers it as well as the page below.
    await tap(phone, 'Transparency');
    await phone.page.locator('ion-modal').getByText('Not verified').waitFor();
    issuer.heal();
    await windTo(phone, 'Corso II', 5000);
    await see(phone, look.mark);
    expect(await phone.page.getByText('Not verified').count()).toBe(0);
  },
);

/**
 * Has to be digits, as the link's key is derived from its number: 4711 is 0x1267, padded to 32
 * bytes as a private key. Zero would be no valid key.
 */
const passphrase = '4711';
/**
 * By the last part of the phone's path, or '' for the bare web address: the number for
 * `addTokenAccess`, and what the page says while the node lags and afterwards.
 */
const links = {
  proof: { access: 2, refusal: 'This proof is not valid', answer: 'The proof is valid' },
  requestOwnership: { access: 1, refusal: "You can't get ownership", answer: 'Slide to claim the NFT' },
  '': { access: 1, refusal: 'Download Zerlin Wallet', answer: 'Get ownership' },
} as const;

journey.for([
  ['proof', 'legacy'],
  ['proof', 'redesigned'],
  ['proof', 'web'],
  ['requestOwnership', 'legacy'],
  ['requestOwnership', 'redesigned'],
  ['', 'web'],
] as const)(
  'A link that its owner has just made works once the node knows it (%s, %s)',
  async ([method, place], { openWallet, sandbox }) => {
    const { access, refusal, answer } = links[method];
    const seller = newOwner();
    const { id } = await (await sandbox.brand('mainnet')).mint({ owner: seller.address });
    const chain = await sandbox.chain('mainnet');
    const catchUp = await fallBehind(sandbox);
    const key = privateKeyToAddress(toHex(Number(passphrase), { size: 32 }));
    await chain.send(keyOf(seller), 'smartAsset', 'addTokenAccess', [id, key, true, access]);

    // For id 12, `proof` gives `/proof/12,4711` and '' gives `/12,4711`. On a phone there is no
    // path, which below selects the wallet and `follow`.
    const path = place === 'web' ? `${method && '/proof'}/${id},${passphrase}` : undefined;
    const phone = path
      ? await openWallet('browser', { host: 'mainnet.localhost', path, hasClock: true })
      : await openWallet('android', { owner: newOwner(), flips: looks[place as 'legacy'].flips, hasClock: true });
    if (!path) await phone.follow(`/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/${method}`);
    await see(phone, 'Meridian 36');
    await windTo(phone, refusal, 2000);
    await loaderGone(phone);

    const { issuer } = sandbox.services;
    const changes = await watchChanges(phone);
    [chain.front, issuer].forEach((server) => server.forget());
    await phone.page.clock.fastForward(5000);
    await expect.poll(() => chain.front.asked('eth_call').length).toBeGreaterThan(0);
    await phone.page.waitForTimeout(1000);
    // Asking again may involve the node, but not another read of the certificate from the brand's
    // server.
    expect([await changes(), issuer.asked('certificate.read')]).toEqual([[], []]);

    catchUp();
    await windTo(phone, answer, 5000);
  },
);
