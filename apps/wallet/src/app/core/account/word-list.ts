import { validateMnemonic } from '@scure/bip39';
import { wordlist } from '@scure/bip39/wordlists/english';

export const isValidPhrase = (text: string): boolean => validateMnemonic(text, wordlist);
