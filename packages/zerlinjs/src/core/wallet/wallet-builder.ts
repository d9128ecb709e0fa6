import { generateMnemonic } from '@scure/bip39';
import { wordlist } from '@scure/bip39/wordlists/english';
import { accountOfMnemonic, prepareAccount } from '../libs/mnemonic.ts';
import { KeyWalletBuilder } from './key-wallet-builder.ts';
import type { ZerlinWallet } from './zerlin-wallet.ts';

/** Turns a recovery phrase, a key, a passphrase or an address into a wallet. */
export class ZerlinWalletBuilder extends KeyWalletBuilder {
  /** The first account of an English recovery phrase, which the wallet keeps exactly as it was typed. */
  fromMnemonic(mnemonic: string): ZerlinWallet {
    return this.buildZelkWalletFrom({ account: { ...accountOfMnemonic(mnemonic) }, mnemonic });
  }

  /** Like `fromMnemonic`, which holds up the page for as long as it derives the key. */
  async openMnemonic(mnemonic: string): Promise<ZerlinWallet> {
    await prepareAccount(mnemonic);
    return this.fromMnemonic(mnemonic);
  }

  fromRandomMnemonic(): ZerlinWallet {
    return this.fromMnemonic(generateMnemonic(wordlist));
  }

  fromRandomKey(): ZerlinWallet {
    return this.fromRandomMnemonic();
  }
}
