import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { looks } from './looks.ts';
import { openPassport, slideToClaim } from './passport.ts';
import { openedAddresses, see, tap } from './wallet.ts';

/** Takes away what the browsers of iOS 16 and of older Android phones don't have. */
function becomeOlder(): void {
  delete (URL as Partial<typeof URL>).canParse;
  delete (HTMLElement.prototype as Partial<HTMLElement>).showPopover;
  // Nor does their own stylesheet know of popovers.
  document.addEventListener('DOMContentLoaded', () => {
    const style = document.createElement('style');
    style.textContent = ':where([popover]) { all: unset; display: block }';
    document.head.append(style);
  });
}

const oldPhone = 'an older browser follows the links in a brand’s text, and shows the confetti';
journey(oldPhone, async ({ openWallet, sandbox }) => {
  const { mint, products } = await sandbox.brand('mainnet');
  const phone = await openWallet('iphone', { owner: newOwner(), flips: looks.redesigned.flips, path: '/svg/nothing' });
  const { page } = phone;
  await page.addInitScript(becomeOlder);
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
  expect((await card.boundingBox())!.height, 'The confetti stretches the card').toBeLessThan(700);
});
