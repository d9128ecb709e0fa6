import { yieldToEventLoop } from '@quillon/cert';
import { HDKey } from '@scure/bip32';
import { mnemonicToSeed, mnemonicToSeedSync, validateMnemonic } from '@scure/bip39';
import { wordlist } from '@scure/bip39/wordlists/english';
import { toHex, type Address, type Hex } from 'viem';
import { privateKeyToAddress } from 'viem/accounts';

interface PhraseAccount {
  address: Address;
  privateKey: Hex;
}

/** The derivation path of the first Ethereum account. */
const path = ["44'", "60'", "0'", '0', '0'];

/** The account derived last: that takes a slow phone most of a second, and the wallet of each network needs it. */
let latest: { words: string; account: PhraseAccount } | undefined;

/** Letter case and extra white space are ignored. Throws for an invalid phrase. */
export function accountOfMnemonic(mnemonic: string): PhraseAccount {
  const words = wordsOf(mnemonic);
  if (latest?.words !== words) {
    const root = HDKey.fromMasterSeed(mnemonicToSeedSync(words));
    latest = { words, account: accountOf(root.derive(['m', ...path].join('/'))) };
  }
  return latest.account;
}

/** Derives the account in small steps, so that `accountOfMnemonic` has it ready. Rejects for an invalid phrase. */
export async function prepareAccount(mnemonic: string): Promise<void> {
  const words = wordsOf(mnemonic);
  if (latest?.words === words) return;
  let key = HDKey.fromMasterSeed(await seedOf(words));
  for (const step of path) {
    await yieldToEventLoop();
    key = key.derive(`m/${step}`);
  }
  latest = { words, account: accountOf(key) };
}

/** The same on every network. Needs no connection. */
export const addressOfMnemonic = (mnemonic: string): string => accountOfMnemonic(mnemonic).address;

/** Text out of a PDF can have "ﬁ" as one character, and some keyboards write wide letters. All count as plain ones. */
function wordsOf(mnemonic: string): string {
  const words = mnemonic.normalize('NFKD').trim().toLowerCase().split(/\s+/).join(' ');
  if (!validateMnemonic(words, wordlist)) throw new Error('invalid mnemonic');
  return words;
}

function accountOf(key: HDKey): PhraseAccount {
  const privateKey = toHex(key.privateKey!);
  return { address: privateKeyToAddress(privateKey), privateKey };
}

/** The browser derives it much faster, and beside the page, but only for secure pages. */
async function seedOf(words: string): Promise<Uint8Array> {
  const { subtle } = globalThis.crypto as { subtle?: SubtleCrypto };
  if (!subtle) return mnemonicToSeed(words);
  const encode = (text: string): Uint8Array<ArrayBuffer> => new TextEncoder().encode(text);
  const key = await subtle.importKey('raw', encode(words), 'PBKDF2', false, ['deriveBits']);
  const derivation = { name: 'PBKDF2', hash: 'SHA-512', salt: encode('mnemonic'), iterations: 2048 };
  return new Uint8Array(await subtle.deriveBits(derivation, key, 512));
}
