import { validateMnemonic } from '@scure/bip39';
import { wordlist } from '@scure/bip39/wordlists/english';
import { mnemonicToAccount, type HDAccount } from 'viem/accounts';

/** Letter case and extra white space are ignored. Throws for an invalid phrase. */
export function accountOfMnemonic(mnemonic: string): HDAccount {
  const words = mnemonic.trim().toLowerCase().split(/\s+/).join(' ');
  if (!validateMnemonic(words, wordlist)) throw new Error('invalid mnemonic');
  return mnemonicToAccount(words);
}

/** The same on every network. Needs no connection. */
export const addressOfMnemonic = (mnemonic: string): string => accountOfMnemonic(mnemonic).address;
