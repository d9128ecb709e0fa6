/*
 * Walks through the introduction as a newcomer and as a visitor of its own page, and enters by the
 * demonstration login. The tests check where each way ends and what it leaves behind: the stored
 * onboarding status, the class on the body, or no login page.
 */
import { expect } from 'vitest';
import { journey } from './journey.ts';

const withoutLoader = 'body--without--app-loader';

journey('A new user sees the intro, and then the PIN page', async ({ openWallet }) => {
  const phone = await openWallet('android', { path: '/auth' });
  const intro = phone.page.locator('app-intro');
  for (const title of ['Everything you own, in one place', 'Be certain it is genuine', 'Make it yours']) {
    // The slides that are not on show are inert, so this waits for the title on the current one.
    await intro.locator('swiper-slide:not([inert])').getByRole('heading', { name: title }).waitFor();
    await intro.getByRole('button', { name: 'Next' }).click();
  }
  await intro.getByRole('button', { name: 'Get started' }).click();

  await phone.page.locator('app-auth').waitFor();
  expect([...phone.memory.secrets.keys()].join()).toContain('onBoardingStatus');
  expect(phone.errors).toEqual([]);
});

journey('The intro leads to the collection when it was opened as a page', async ({ openWallet }) => {
  const phone = await openWallet('browser', { path: '/intro' });
  await expect.poll(() => phone.page.locator('body').getAttribute('class')).toContain(withoutLoader);
  // Three presses lead from the first slide to the fourth, where "Get started" takes the place of
  // "Next".
  for (let slide = 1; slide < 4; slide++) await phone.page.getByRole('button', { name: 'Next' }).click();
  await phone.page.getByRole('button', { name: 'Get started' }).click();

  await phone.page.waitForURL('**/tab/brand-list*');
  await expect.poll(() => phone.page.locator('body').getAttribute('class')).not.toContain(withoutLoader);
});

journey('The login for demonstrations lets anybody in', async ({ openWallet }) => {
  const phone = await openWallet('iphone', { flips: ['fakeLogin'] });

  await phone.page.getByRole('button', { name: 'Login' }).click();
  await phone.page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();
  expect(await phone.page.locator('app-fake-login').count()).toBe(0);
});
