import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { openPassport } from './passport.ts';
import { layUnderBars, seeClock, seeClockOnPage, seeKeys } from './system-bars.ts';
import { openLink, openScanner, openSettings, see, tap } from './wallet.ts';

journey('The clock of an iPhone stands on the page, without a bar of its own', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const tokenId = sandbox.services.badges.give(owner.address);
  const phone = await openWallet('iphone', { owner });
  phone.memory.secrets.delete('ZerlinKeyStore_onBoardingStatus');
  await layUnderBars(phone);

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

journey('Android’s clock and keys can be read on every page', async ({ openWallet, sandbox }) => {
  const newPhone = await openWallet('android', { path: '/auth' });
  await layUnderBars(newPhone, { bottom: 48 });
  await see(newPhone, 'Everything you own, in one place');
  await seeClock(newPhone, 'on dark');
  await seeKeys(newPhone, 'on light');

  const phone = await openWallet('android', { owner: newOwner() });
  phone.memory.secrets.delete('ZerlinKeyStore_onBoardingStatus');
  await layUnderBars(phone, { bottom: 48 });
  const { page } = phone;
  await see(phone, 'It seems that you have nothing in your wallet');
  await seeKeys(phone, 'on light');

  const certificate = await (await sandbox.brand('mainnet')).mint();
  await openLink(phone, certificate.link);
  await see(phone, 'Welcome to the NFT revolution');
  await seeKeys(phone, 'on dark');
  await page.locator('app-product-detail .back').click();
  await openPassport(phone, certificate);
  await seeKeys(phone, 'on light');
  await tap(phone, 'History');
  await seeKeys(phone, 'on dark');
  await seeClock(phone, 'on dark');
  await page.keyboard.press('Escape');
  await seeKeys(phone, 'on light');

  await openScanner(phone);
  await seeKeys(phone, 'on dark');
  await tap(phone, 'Wallet Connect compatible');
  await seeKeys(phone, 'on light');
  await page.keyboard.press('Escape');
  await seeKeys(phone, 'on dark');
  await tap(phone, 'Close');
  await seeKeys(phone, 'on light');

  await phone.follow('/share-photo');
  await seeKeys(phone, 'on dark');
});

journey('An older web view of Android lies between white bars', async ({ openWallet }) => {
  const phone = await openWallet('android', { owner: newOwner(), path: '/assets/icon/favicon.svg' });
  const { page } = phone;
  await page.addInitScript(() => {
    const older = navigator.userAgent.replace(/Chrome\/\d+/, 'Chrome/138');
    Object.defineProperty(navigator, 'userAgent', { value: older });
  });
  await page.goto(new URL('/?ionic:animated=false', page.url()).href);

  await see(phone, 'It seems that you have nothing in your wallet');
  expect(phone.bars.styles).toEqual({ StatusBar: 'LIGHT', NavigationBar: 'LIGHT' });
  await openScanner(phone);
  await see(phone, 'Hold the code inside the frame');
  expect(phone.bars.styles).toEqual({ StatusBar: 'LIGHT', NavigationBar: 'LIGHT' });
});
