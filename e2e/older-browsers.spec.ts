/*
 * Runs the wallet in a current browser from which newer features have been removed. One journey
 * goes through passport, links and claim without popovers and some other features, and the other
 * checks the message for a browser that is too old. Both open an image first, because init scripts
 * and routes affect only what is loaded after them.
 */
import type { Device } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { looks } from './looks.ts';
import { openPassport, slideToClaim } from './passport.ts';
import { openedAddresses, see, tap } from './wallet.ts';

/** Takes away what the browsers of iOS 16 and of older Android phones don't have. */
function becomeOlder(): void {
  // Playwright sends this function to the page as text, so it can use nothing from the surrounding
  // module.
  delete (URL as Partial<typeof URL>).canParse;
  delete (HTMLElement.prototype as Partial<HTMLElement>).showPopover;
  // Nor does their own stylesheet know of popovers.
  document.addEventListener('DOMContentLoaded', () => {
    const style = document.createElement('style');
    // `:where` adds no specificity, so the wallet's own class rules still win over this reset.
    style.textContent = ':where([popover]) { all: unset; display: block }';
    document.head.append(style);
  });
}

const olderBrowser = 'an older browser shows the photo, follows the links in a brand’s text, and plays the confetti';
journey(olderBrowser, async ({ openWallet, sandbox }) => {
  const { mint, products } = await sandbox.brand('mainnet');
  const start = { owner: newOwner(), flips: looks.redesigned.flips, path: '/assets/icon/favicon.svg' };
  const phone = await openWallet('iphone', start);
  const { page } = phone;
  await page.addInitScript(becomeOlder);
  await page.route('**/*.js', async (route) => {
    const response = await route.fetch();
    // An unknown value makes the browser drop the declaration, as one without `balance` would.
    const body = (await response.text()).replaceAll('text-wrap: balance', 'text-wrap: unknown');
    await route.fulfill({ response, body });
  });
  await page.goto(new URL('/?ionic:animated=false', page.url()).href);
  await openPassport(phone, await mint({ content: products.bag }));

  await tap(phone, 'Transparency');
  await tap(phone, 'Full-grain leather');
  await page.getByRole('link', { name: 'how we choose them' }).click();
  await expect.poll(() => openedAddresses(phone)).toEqual(['https://brand.localhost/leather']);
  await tap(phone, 'Close');

  await slideToClaim(phone);
  await see(phone, 'Congratulations!');
  await page.locator('[popover] svg').waitFor();
  const card = page.locator('app-claim-congrats-modal');
  // `boundingBox` gives null while there is no visible image; the undefined width then fails the
  // attempt and the poll goes on.
  await expect.poll(async () => (await card.locator('img').boundingBox())?.width).toBeGreaterThan(250);
  expect((await card.boundingBox())!.height, 'The confetti stretches the card').toBeLessThan(700);
});

journey.for<[Device, string | undefined, string, string]>([
  ['android', undefined, 'en-US', 'Please update “Android System WebView” and “Chrome”'],
  ['browser', 'mainnet.localhost', 'zh-HK', '您的瀏覽器版本太舊'],
])('a browser that is too old says what to update (%s)', async ([device, host, language, text], { openWallet }) => {
  const phone = await openWallet(device, { host, language, path: '/assets/icon/favicon.svg' });
  const { page } = phone;
  await page.addInitScript(() => Reflect.deleteProperty(Array.prototype, 'toSorted'));
  // With `commit` the call returns once the navigation has begun, without waiting for a load
  // event.
  await page.goto(new URL('/12,sesame', page.url()).href, { waitUntil: 'commit' });

  await see(phone, text);
  expect(await page.locator('app-root, #first-picture').count()).toBe(0);
  // Without a host the wallet runs as an app and must still hide its splash screen; in the browser
  // row no plugin may be called.
  expect(phone.calls.map(({ plugin, method }) => `${plugin}.${method}`)).toEqual(host ? [] : ['SplashScreen.hide']);
});
