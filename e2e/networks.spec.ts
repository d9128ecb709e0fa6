import type { Network } from '@zerlin/deployment';
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { openPassport, skipTour } from './passport.ts';
import { openLink, see, tap } from './wallet.ts';

const seesRibbon = ({ page }: Phone): Promise<boolean> => page.locator('network-watemark .band').isVisible();

const passportOf = ({ id, passphrase }: Certificate, network: Network): string =>
  `/tab/brand-list/product-detail/${network}/${id}/${passphrase}/requestOwnership`;

/** A genuine bag, and a watch of a test network. */
async function mint(sandbox: Sandbox): Promise<{ bag: Certificate; watch: Certificate }> {
  const { mint, products } = await sandbox.brand('mainnet');
  return { bag: await mint({ content: products.bag }), watch: await (await sandbox.brand('testnet')).mint() };
}

journey('Products of a test network wear the ribbon, and genuine ones never do', async ({ openWallet, sandbox }) => {
  const { bag, watch } = await mint(sandbox);
  const phone = await openWallet('android');
  await skipTour(phone);

  // The app's own address does not move the wallet to the test network.
  await openLink(phone, `https://brand.localhost${passportOf(watch, 'testnet')}`);
  await see(phone, 'Slide to claim the NFT');
  expect(await seesRibbon(phone)).toBe(true);
  await phone.page.goBack();
  await expect.poll(() => seesRibbon(phone)).toBe(false);

  await openPassport(phone, watch);
  await phone.page.goBack();
  await phone.page.waitForURL('**/tab/brand-list/');
  await expect.poll(() => seesRibbon(phone)).toBe(true);
  await phone.follow(passportOf(bag, 'mainnet'));
  await see(phone, 'Corso');
  expect(await seesRibbon(phone)).toBe(false);
});

journey('A test network that is gone fails alone, and opens once it is back', async ({ openWallet, sandbox }) => {
  const { bag, watch } = await mint(sandbox);
  const phone = await openWallet('android', {
    owner: newOwner(),
    path: '/assets/icon/favicon.svg',
    preferences: { userChainType: '"testnet"' }, // the network that was visited last
  });
  const addresses = '**/newsokol.json';
  await phone.page.route(addresses, (route) => route.fulfill({ json: { message: 'Too many requests' } }));
  await phone.page.goto(new URL('/', phone.page.url()).href);

  await openLink(phone, bag.link);
  await see(phone, 'Corso');

  await openLink(phone, watch.link);
  await see(phone, 'This code could not be checked.');
  await phone.follow(passportOf(watch, 'testnet'));
  await see(phone, 'Try again');
  await phone.page.unroute(addresses);
  // A read that was under way can bring the watch before the tap.
  await Promise.any([tap(phone, 'Try again'), see(phone, 'Meridian 36')]);
  await see(phone, 'Meridian 36');
});
