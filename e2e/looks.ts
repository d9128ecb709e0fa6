import type { Phone } from '@zerlin/sandbox/phone';
import { chooseFromMenu } from './passport.ts';
import { enterPin, tap } from './wallet.ts';

interface Look {
  /** What to switch on for it. */
  flips: string[];
  /** Opens the dialog in which an owner proves the ownership, or gives the certificate to whoever scans its code. */
  showCode(phone: Phone, purpose: 'Prove' | 'Transfer', options?: { isLocked?: boolean }): Promise<void>;
  /** The button of that dialog that sends the link to the new owner. */
  sendLink: string | RegExp;
}

/** What a user does differently in the two looks of the wallet. */
export const looks: Record<'legacy' | 'redesigned', Look> = {
  legacy: { flips: [], showCode: chooseFromMenu, sendLink: 'Send to the new owner' },
  redesigned: {
    flips: ['newProductDetail'],
    async showCode(phone, purpose, { isLocked = true } = {}) {
      await tap(phone, purpose === 'Prove' ? 'Proof' : /^Transfer$/);
      if (isLocked) await enterPin(phone);
      if (purpose === 'Transfer') await tap(phone, 'Transfer to another Norelle Wallet');
    },
    sendLink: /^Transfer$/,
  },
};

/** In the redesigned passport the owner types an address that is to get the certificate. */
export async function startTransferToAddress(phone: Phone, address: string): Promise<void> {
  await tap(phone, /^Transfer$/);
  await enterPin(phone);
  await tap(phone, 'Transfer to any address');
  await phone.page.getByRole('textbox', { name: 'To' }).fill(address);
}
