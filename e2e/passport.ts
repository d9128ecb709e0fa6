import type { Network } from '@zerlin/deployment';
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Device, Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { newOwner, type Owner } from './device-content.ts';
import type { OpenWallet, Start } from './journey.ts';
import { enterPin, loaderGone, openLink, see, tap, walletOn } from './wallet.ts';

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

/** Goes to the passport of a `testnet` certificate, without the tour, and waits until it can be claimed. */
export async function openTestnetPassport(phone: Phone, { id, passphrase }: Certificate): Promise<void> {
  await skipTour(phone);
  await phone.follow(`/tab/brand-list/product-detail/testnet/${id}/${passphrase}/requestOwnership`);
  await phone.page.locator('app-claim-swiper').waitFor();
  await loaderGone(phone);
}

/** Goes to the passport of a certificate that can be claimed, without the tour. The phone has the redesigned look. */
export async function openRedesignedPassport(phone: Phone, { id, passphrase }: Certificate, network: Network) {
  await skipTour(phone);
  await phone.follow(`/tab/brand-list/product-detail/${network}/${id}/${passphrase}/requestOwnership`);
  await see(phone, 'Product passport');
}

/** Goes from the first step of the tour to its last, which holds the claim slider. */
export async function skipToClaim({ page }: Phone): Promise<void> {
  await page.getByRole('button', { name: 'Skip' }).first().click();
}

/** Drags the knob of the claim slider to the end of its track. */
export async function slideToClaim({ page }: Phone): Promise<void> {
  const slider = page.locator('app-claim-swiper, claim-slider').filter({ visible: true });
  const knob = slider.locator('.knob');
  const dragTo = async (part: number): Promise<void> => {
    const { x, y, width, height } = (await slider.locator('.track').boundingBox())!;
    await page.mouse.move(x + part * width, y + height / 2, { steps: 2 });
  };
  const grasp = async (): Promise<boolean> => {
    await page.mouse.up();
    await knob.hover();
    await page.mouse.down();
    const start = (await knob.boundingBox())!.x;
    await dragTo(0.5);
    return (await knob.boundingBox())!.x > start;
  };
  await expect.poll(grasp).toBe(true); // a press misses the knob while the page is still moving
  await dragTo(1);
  await page.mouse.up();
}

export interface OwnBag extends Pick<Start, 'hasClock'> {
  device?: Device;
  network?: Network;
  kind?: 'approved' | 'labelled' | 'unapproved';
  /** The features that are switched on. By default, those of the owner's menu. */
  flips?: readonly string[];
  /** The brand's links in the certificate. */
  links?: object[];
  /** The links are not in the content that the brand has recorded. */
  isForged?: boolean;
}

/** Opens the passport of a bag that the phone owns. Its PIN is 4711. */
export async function openOwnBag(
  openWallet: OpenWallet,
  sandbox: Sandbox,
  own: OwnBag = {},
): Promise<{ phone: Phone; bag: Certificate; owner: Owner }> {
  const { device = 'android', network = 'mainnet', kind = 'approved' } = own;
  const { flips = ['resell', 'lost', 'deletePassport'] } = own;
  const owner = newOwner('4711');
  const { mint, products } = await sandbox.brand(network, kind);
  const served = { ...products.bag, externalContents: own.links ?? [] };
  const bag = await mint({ content: own.isForged ? products.bag : served, served, owner: owner.address });

  const phone = await openWallet(device, { owner, flips, hasClock: own.hasClock });
  await phone.follow(`/tab/brand-list/product-detail/${network}/${bag.id}`);
  await see(phone, 'You are the owner');
  return { phone, bag, owner };
}

/** Chooses an entry of the owner's menu. The first time, the wallet asks for the PIN. */
export async function chooseFromMenu(phone: Phone, entry: string, { isLocked = true } = {}): Promise<void> {
  await tap(phone, 'More actions');
  await phone.page.locator('ion-popover').getByRole('button', { name: entry }).click();
  if (isLocked) await enterPin(phone);
}
