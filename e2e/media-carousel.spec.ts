import { expect } from 'vitest';
import { journey } from './journey.ts';
import { looks } from './looks.ts';
import { openRedesignedPassport } from './passport.ts';
import { loaderGone, pressBackKey, see, tap } from './wallet.ts';

const { flips } = looks.redesigned;

journey(
  'a film is swiped to, and the full screen closes at the slide that it showed',
  async ({ openWallet, sandbox }) => {
    const film = await sandbox.sample('testnet', 'video');
    const phone = await openWallet('android', { flips });
    const { page } = phone;
    await openRedesignedPassport(phone, film, 'testnet');
    const carousel = page.locator('app-media-carousel');
    const shown = carousel.locator('swiper-slide:not([inert])');
    await shown.locator('.loaded').waitFor();
    // The code for swiping comes after the picture.
    await carousel.locator('swiper-container').evaluate((it: HTMLElement & { swiper?: { initialized: boolean } }) =>
      customElements.whenDefined(it.localName).then(async () => {
        while (!it.swiper?.initialized) await new Promise(requestAnimationFrame);
      }),
    );
    await loaderGone(phone); // it takes the drag
    const picture = await shown.locator('img').getAttribute('src');

    const { y, height } = (await carousel.boundingBox())!;
    await page.mouse.move(300, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(60, y + height / 2, { steps: 5 });
    await page.mouse.up();
    await page.waitForFunction(() => {
      const film = document.querySelector<HTMLVideoElement>('swiper-slide:not([inert]) video');
      return film?.muted && film.currentTime > 0;
    });

    await shown.click();
    await see(phone, '2 of 3');
    await page.setViewportSize({ width: 844, height: 390 });
    await tap(phone, 'Picture 3/3');
    await see(phone, '3 of 3');
    await tap(phone, /^Close$/);
    await carousel.locator('.bullets').waitFor();
    await expect.poll(() => shown.locator('img').getAttribute('src')).not.toBe(picture);

    await shown.click();
    await see(phone, '3 of 3');
    await pressBackKey(phone);
    await carousel.locator('.bullets').waitFor();
    expect(page.url()).toContain('/product-detail/');
  },
);

journey('On the web, the browser’s back button closes the full screen', async ({ openWallet, sandbox }) => {
  const { id, passphrase } = await sandbox.sample('mainnet', 'video');
  const phone = await openWallet('browser', { host: 'mainnet.localhost', path: '/assets/icon/favicon.svg', flips });
  const { page } = phone;
  const [before, passport] = [page.url(), new URL(`/${id},${passphrase}`, page.url()).href];
  await page.goto(passport);
  const viewer = page.locator('app-media-carousel-fullscreen');
  const openViewer = async () => {
    await loaderGone(phone);
    await page.locator('app-media-carousel .loaded').first().dblclick();
    await viewer.waitFor();
  };

  for (const close of [() => page.goBack(), () => tap(phone, /^Close$/), () => page.goBack()]) {
    await openViewer();
    await close();
    await viewer.waitFor({ state: 'detached' });
    expect(page.url()).toBe(passport);
  }

  await openViewer();
  await page.reload();
  await page.locator('app-media-carousel .loaded').first().waitFor();
  await page.goBack();
  expect(page.url()).toBe(before);
});
