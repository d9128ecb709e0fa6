/*
 * Leads one iPhone through pages with dark and light tops, and checks on each that the clock stays
 * readable and no separate bar shows. The notch must be added before the first check, which
 * measures around its lower edge.
 */
import { newOwner } from './device-content.ts';
import { addNotch, seeClockOnPage } from './iphone-clock.ts';
import { journey } from './journey.ts';
import { openLink, openScanner, openSettings, see, tap } from './wallet.ts';

journey('The clock of an iPhone stands on the page, without a bar of its own', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const tokenId = sandbox.services.badges.give(owner.address);
  const phone = await openWallet('iphone', { owner });
  // Without this entry the phone counts as new, so the link brings up the onboarding slides.
  phone.memory.secrets.delete('ZerlinKeyStore_onBoardingStatus');
  await addNotch(phone);

  const { link } = await (await sandbox.brand('mainnet')).mint();
  await openLink(phone, link);
  await see(phone, 'Welcome to the NFT revolution');
  await seeClockOnPage(phone, 'on dark');
  await phone.page.locator('app-onboarding-slider').getByRole('button', { name: 'Next' }).first().click();
  await see(phone, 'Scarce');
  await seeClockOnPage(phone, 'on light');
  await phone.page.locator('app-product-detail .back').click();

  await phone.follow(`/tab/brand-list/poap-detail/${tokenId}`);
  await see(phone, 'You are the owner');
  await seeClockOnPage(phone, 'on dark');
  // A low screen makes the page scroll, which moves its dark top away from the clock. The width
  // stays 390, as wide as the strip that is measured.
  await phone.page.setViewportSize({ width: 390, height: 568 });
  await phone.page.getByText('Click to see attached link').scrollIntoViewIfNeeded();
  await seeClockOnPage(phone, 'on light');

  await openScanner(phone);
  await tap(phone, 'NFC');
  await seeClockOnPage(phone, 'on light');
  await tap(phone, 'Close');

  await openSettings(phone);
  await tap(phone, 'Zerlin Introduction');
  await see(phone, 'Everything you own, in one place');
  await seeClockOnPage(phone, 'on dark');
});
