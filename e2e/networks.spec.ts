/*
 * Browser journeys that put products of the mainnet and the testnet side by side and check what
 * the wallet shows for each. The first compares passports of both kinds, the next two enter and
 * leave the test mode, and the last lets the file of network addresses fail. Certificates are
 * minted in the sandbox first, then opened by link or by a path inside the wallet. Most checks of
 * absence come after a wait for some text of the page, because a count taken at once would also be
 * zero on a page that is still loading.
 */
import type { Network } from '@zerlin/deployment';
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openPassport, skipTour, slideToClaim } from './passport.ts';
import { openLink, see, tap } from './wallet.ts';

/**
 * Answers at once without waiting, so a caller first waits for the page with `see`, or polls this.
 */
const seesRibbon = ({ page }: Phone): Promise<boolean> => page.locator('network-watemark .band').isVisible();

/**
 * The certificate gives no network here, so the caller must name the one it was minted on.
 */
const passportOf = ({ id, passphrase }: Certificate, network: Network): string =>
  `/tab/brand-list/product-detail/${network}/${id}/${passphrase}/requestOwnership`;

/** A genuine bag, and a watch of a test network. */
async function mint(sandbox: Sandbox): Promise<{ bag: Certificate; watch: Certificate }> {
  // This `mint` hides the function around it: inside, the name means minting for the mainnet
  // brand.
  const { mint, products } = await sandbox.brand('mainnet');
  return { bag: await mint({ content: products.bag }), watch: await (await sandbox.brand('testnet')).mint() };
}

journey('Products of a test network wear the ribbon, and genuine ones never do', async ({ openWallet, sandbox }) => {
  const { bag, watch } = await mint(sandbox);
  const phone = await openWallet('android');
  await skipTour(phone);

  await openLink(phone, `https://brand.localhost${passportOf(watch, 'testnet')}`);
  await see(phone, 'Slide to claim the NFT');
  expect(await seesRibbon(phone)).toBe(true);
  await phone.page.goBack();
  // Going back takes a moment, and the ribbon of the page being left may still be visible, hence
  // the poll.
  await expect.poll(() => seesRibbon(phone)).toBe(false);

  await phone.follow(passportOf(bag, 'mainnet'));
  await see(phone, 'Corso');
  expect(await seesRibbon(phone)).toBe(false);
});

journey.for(lookNames)(
  'A look at a test product hides nothing, and a claim leads to a list with a way back (%s)',
  async (look, { openWallet, sandbox }) => {
    const watch = await (await sandbox.brand('testnet')).mint();
    const owner = newOwner('4711');
    const { mint, products, send } = await sandbox.brand('mainnet');
    await send(await mint({ owner: owner.address, content: products.bag }));
    const { flips = [], listFlips = [] } = looks[look];
    // Only the redesigned look gets flips here; for any other look `openWallet` receives
    // undefined.
    const redesign = look === 'redesigned' ? [...flips, ...listFlips, 'newNotificationsPage'] : undefined;
    const phone = await openWallet('android', { owner, flips: redesign });
    const { page } = phone;
    const notice = page.getByText('Test mode hides your real products').filter({ visible: true });
    await see(phone, 'Corso');

    await openPassport(phone, watch);
    await page.goBack();
    await see(phone, 'Corso');
    // Opening a test passport and going back must not switch the mode: the real bag is still
    // listed, without a notice.
    expect(await notice.count()).toBe(0);

    // Returns to the passport that was just left, this time to claim it.
    await page.goForward();
    await slideToClaim(phone);
    await tap(phone, 'Continue');
    await see(phone, 'You are the owner');
    await page.goBack();
    await see(phone, 'Meridian 36');
    await notice.waitFor();

    await page.getByRole('tab', { name: 'Notif' }).click();
    await see(phone, "You don't have any notifications yet");
    await expect.poll(() => notice.count()).toBe(1); // while the tab changes, both have one
    await page.getByRole('button', { name: 'Leave test mode' }).filter({ visible: true }).click();
    await see(phone, 'Corso');
    await page.getByRole('tab', { name: 'NFT' }).click();
    await see(phone, 'Corso');
    expect(await notice.count()).toBe(0);
  },
);

journey.for(lookNames)(
  'Test mode can be left from the list of badges, where it leads a wallet without test products (%s)',
  async (look, { openWallet, sandbox }) => {
    const owner = newOwner();
    sandbox.services.badges.give(owner.address);
    await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const phone = await openWallet('android', {
      owner,
      flips: looks[look].listFlips,
      preferences: { userChainType: '"testnet"' },
    });
    await see(phone, 'Open day at the workshop');

    await tap(phone, 'Leave test mode');
    await phone.page.getByText('Test mode hides your real products').waitFor({ state: 'detached' });
    await tap(phone, /^Back$/);
    await see(phone, 'Halden & Roe');
  },
);

journey('A test network that is gone fails alone, and opens once it is back', async ({ openWallet, sandbox }) => {
  const { bag, watch } = await mint(sandbox);
  // The wallet starts on a plain image, so that the route below is in place before the app itself
  // loads.
  const phone = await openWallet('android', {
    owner: newOwner(),
    path: '/assets/icon/favicon.svg',
    preferences: { userChainType: '"testnet"' }, // the network that was visited last
  });
  const addresses = '**/newsokol.json';
  // `fulfill` answers with status 200 unless told otherwise, so the failure shows only in the
  // body, which holds a message in place of addresses.
  await phone.page.route(addresses, (route) => route.fulfill({ json: { message: 'Too many requests' } }));
  await phone.page.goto(new URL('/', phone.page.url()).href);

  // The mainnet passport must open although the addresses cannot be read.
  await openLink(phone, bag.link);
  await see(phone, 'Corso');

  await openLink(phone, watch.link);
  await see(phone, 'This code could not be checked.');
  await phone.follow(passportOf(watch, 'testnet'));
  await see(phone, 'Try again');
  await phone.page.unroute(addresses);
  // A read that was under way can bring the watch before the tap.
  await Promise.any([tap(phone, 'Try again'), see(phone, 'Meridian 36')]);
  // `Promise.any` ends with whichever succeeds first. If that was the tap, the passport has yet to
  // appear.
  await see(phone, 'Meridian 36');
});
