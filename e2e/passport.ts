import type { Certificate } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { openLink, see, walletOn } from './wallet.ts';

/** Marks the phone's user as having seen the tour of a first claim. */
export async function skipTour(phone: Phone): Promise<void> {
  await walletOn(phone);
  phone.memory.secrets.set('ZerlinKeyStore_onBoardingStatus', 'true');
}

/** Opens a certificate's link, without the tour, and waits until it can be claimed. */
export async function openPassport(phone: Phone, { link }: Pick<Certificate, 'link'>): Promise<void> {
  await skipTour(phone);
  await openLink(phone, link);
  await see(phone, 'Slide to claim the NFT');
}

/** Goes from the first step of the tour to its last, which holds the claim slider. */
export async function skipToClaim({ page }: Phone): Promise<void> {
  await page.getByRole('button', { name: 'Skip' }).first().click();
}

/** Drags the knob of the claim slider to the end of its track. */
export async function slideToClaim({ page }: Phone): Promise<void> {
  const slider = page.locator('app-claim-swiper').filter({ visible: true });
  await slider.locator('.knob').hover();
  const { x, y, width, height } = (await slider.locator('.track').boundingBox())!;
  await page.mouse.down();
  await page.mouse.move(x + width, y + height / 2, { steps: 4 });
  await page.mouse.up();
}
