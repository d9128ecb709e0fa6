import type { Phone } from '@zerlin/sandbox/phone';
import { mnemonicToAccount } from 'viem/accounts';
import { expect } from 'vitest';

/** The recovery phrase of a second wallet, to import. */
export const otherPhrase = 'legal winner thank year wave sausage worth useful legal winner thank yellow';
export const otherWallet = mnemonicToAccount(otherPhrase).address;

export const longPhrase = `${'abandon '.repeat(23)}art`;

/** The recovery phrase that a phone keeps. */
export const phraseOn = ({ memory }: Phone): string => memory.secrets.get('ZerlinKeyStore_mnemonic')!;

/** The address of the phone's wallet, once it has one. */
export async function walletOn({ memory }: Phone): Promise<string> {
  await expect.poll(() => memory.preferences.has('walletAddress')).toBe(true);
  return JSON.parse(memory.preferences.get('walletAddress')!) as string;
}

/** Enters a recovery phrase on the restore page. */
export async function enterWords({ page }: Phone, phrase: string): Promise<void> {
  for (const word of phrase.split(' ')) {
    await page.getByRole('searchbox').fill(word.toUpperCase());
    await page.locator('.suggestions').getByRole('button', { name: word, exact: true }).click();
  }
}

/** Goes to a page that asks for the PIN, and enters it. */
export async function unlock(phone: Phone, path: string): Promise<void> {
  await walletOn(phone);
  phone.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');
  await phone.follow(path);
  for (const digit of '4711') await phone.page.getByRole('button', { name: digit, exact: true }).click();
}
