/*
 * Checks that a link leaves nothing of the page before on top of its own. The first test puts a
 * picture, dialogs and a sheet over several pages, one after the other, and follows a link from
 * each. The second holds a sign-in back until the link's product is open, then lets it finish.
 */
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { slideToClaim } from './passport.ts';
import { loaderGone, openLink, see, tap, unlock } from './wallet.ts';

const enlargePicture = ({ page }: Phone): Promise<void> =>
  page.locator('lib-media-viewer .picture, app-media-carousel .loaded').first().click();

journey.for(lookNames)(
  'A link closes what is open over the page before, in the %s look',
  async (name, { openWallet, sandbox }) => {
    const { mint, products } = await sandbox.brand('mainnet');
    const owner = newOwner();
    const watch = await mint({ content: products.watch, owner: owner.address });
    const bag = await mint({ content: products.bag });
    const phone = await openWallet('android', { owner, flips: ['brandsList', ...(looks[name].flips ?? [])] });
    const openWatch = async (): Promise<void> => {
      await phone.follow(`/tab/brand-list/product-detail/mainnet/${watch.id}`);
      await see(phone, 'Meridian 36');
    };
    const overPage = phone.page
      .locator('ion-modal, ion-action-sheet, app-media-carousel-fullscreen')
      .filter({ visible: true });

    // These are functions so that each overlay opens in its own turn, after the link has closed
    // the one before.
    for (const open of [
      () => openWatch().then(() => enlargePicture(phone)),
      () => openWatch().then(() => tap(phone, 'Transparency')),
      () => phone.follow('/tab/setting').then(() => tap(phone, 'Zerlin Introduction')),
      () => phone.follow('/tab/brands').then(() => tap(phone, 'Sort by')),
    ]) {
      await open();
      await overPage.waitFor();

      await openLink(phone, bag.link);
      await see(phone, 'Slide to claim the NFT');
      // Closing may still be under way when the new page can already be read, hence the polling.
      await expect.poll(() => overPage.count()).toBe(0);
    }

    // An overlay kept along with the passport would come back into view on this visit.
    await openWatch();
    expect(await overPage.count()).toBe(0);
  },
);

journey('A list of backups that comes late does not open over a link’s passport', async ({ openWallet, sandbox }) => {
  const { link } = await (await sandbox.brand('mainnet')).mint();
  const phone = await openWallet('android', { owner: newOwner('4711') });
  let signIn!: () => void;
  const signedIn = new Promise<void>((resolve) => (signIn = resolve));
  const drive = phone.plugins['SocialLogin']!;
  // The real login is taken out before its replacement is set, or the replacement would call
  // itself without end.
  const { login } = drive;
  drive['login'] = (options) => signedIn.then(() => login!(options));
  await unlock(phone, '/home-import');
  await tap(phone, 'Import my backup');

  await openLink(phone, link);
  await see(phone, 'Slide to claim the NFT');
  signIn();
  await loaderGone(phone);

  // The claim gives a late list time to open before the count below, and a list over the page
  // would get in its way.
  await slideToClaim(phone);
  await see(phone, 'Congratulations!');
  expect(await phone.page.locator('ion-popover').count()).toBe(0);
});
