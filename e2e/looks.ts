import type { Phone } from '@zerlin/sandbox/phone';
import { chooseFromMenu, skipToClaim } from './passport.ts';
import { enterPin, tap } from './wallet.ts';

interface Look {
  /** The flips of the passport. Without any, the edition's own apply. */
  flips?: string[];
  /** What a passport shows only for a certificate that the wallet has checked. */
  mark: string | RegExp;
  /** What analytics hears of the slide for a certificate that its brand transfers by itself. */
  pendingSlide: string;
  /** Ends the tour of a newcomer's first claim. In the legacy look its last step holds the claim slider. */
  leaveTour(phone: Phone): Promise<void>;
  /** The flips of the tab bar, the collection and its lists. */
  listFlips?: string[];
  /** The tiles of these lists. */
  tiles: string;
  /** How the tile of a brand counts a single certificate. */
  single: string;
  /** Opens the dialog in which an owner proves the ownership, or gives the certificate to whoever scans its code. */
  showCode(phone: Phone, purpose: 'Prove' | 'Transfer', options?: { isLocked?: boolean }): Promise<void>;
  /** The button of that dialog that sends the link to the new owner. */
  sendLink: string | RegExp;
}

/** What a user does differently in the two looks of the wallet. */
export const looks: Record<'legacy' | 'redesigned', Look> = {
  legacy: {
    mark: /^\s*Authentic\s*$/,
    pendingSlide: 'onSwipeComplete',
    leaveTour: skipToClaim,
    tiles: 'lib-brand-list-item button, button.card',
    single: '1 Article',
    showCode: chooseFromMenu,
    sendLink: 'Send to the new owner',
  },
  redesigned: {
    flips: ['newProductDetail'],
    mark: 'Protocol certification',
    pendingSlide: 'onSwipeCompletePending',
    async leaveTour(phone) {
      for (const step of ['Next', 'Next', 'Next', "Let's go!"]) await tap(phone, step);
      await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
    },
    listFlips: ['newCollectionsList', 'scanFullScreen'],
    tiles: 'app-collection-item button, app-nft-card-list button',
    single: 'X 1',
    async showCode(phone, purpose, { isLocked = true } = {}) {
      await tap(phone, purpose === 'Prove' ? 'Proof' : /^Transfer$/);
      if (isLocked) await enterPin(phone);
      if (purpose === 'Transfer') await tap(phone, 'Transfer to another Norelle Wallet');
    },
    sendLink: /^Transfer$/,
  },
};

export type LookName = keyof typeof looks;
export const lookNames: LookName[] = ['legacy', 'redesigned'];

/** In the redesigned passport the owner types an address that is to get the certificate. */
export async function startTransferToAddress(phone: Phone, address: string): Promise<void> {
  await tap(phone, /^Transfer$/);
  await enterPin(phone);
  await tap(phone, 'Transfer to any address');
  await phone.page.getByRole('textbox', { name: 'To' }).fill(address);
}
