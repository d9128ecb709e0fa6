import { secp256k1 } from '@noble/curves/secp256k1';
import { isAddress, type Hex } from 'viem';
import { privateKeyToAddress } from 'viem/accounts';
import type { ZerlinConfiguration } from '../../models/configuration.ts';
import type { ChainClient } from '../libs/chain-client/chain-client.ts';
import { isPrivateKeyValid, passphraseToPrivateKey } from '../libs/private-key.ts';
import type { CustomSign } from './services/wallet-service/wallet-service.ts';
import { ZerlinWallet, type WalletOrigin } from './zerlin-wallet.ts';

// By default the first key or signature fills a table that pays off after hundreds, and takes a slow phone 0.3 s.
secp256k1.ProjectivePoint.BASE._setWindowSize(4);

/** Turns a key, a passphrase or an address into a wallet. It does without the word list of recovery phrases. */
export class KeyWalletBuilder {
  readonly configuration: ZerlinConfiguration;

  constructor(configuration: ZerlinConfiguration) {
    this.configuration = configuration;
  }

  fromPrivateKey(privateKey: string): ZerlinWallet {
    if (!isPrivateKeyValid(privateKey)) {
      throw new Error('privateKey should start with 0x and should be 0x+64 characters');
    }
    const address = privateKeyToAddress(privateKey as Hex);
    return this.buildZelkWalletFrom({ account: { address, privateKey } });
  }

  /** A wallet with the key derived from a certificate's passphrase. */
  fromPassPhrase(passphrase: string): ZerlinWallet {
    return this.fromPrivateKey(passphraseToPrivateKey(passphrase));
  }

  /** A wallet with the zero address and no key, for reading public data. */
  readOnlyWallet(): ZerlinWallet {
    return this.build({ account: { address: `0x${'0'.repeat(40)}` } });
  }

  /** Uses the client's first account, else the node's first account. */
  async fromCustomWeb3(web3: ChainClient): Promise<ZerlinWallet> {
    const account = web3.accounts[0] ?? { address: (await web3.getAccounts())[0] };
    if (!account.address) throw new Error('Their is no account in the custom web3 instance');
    return this.buildZelkWalletFrom({ account: { ...account, address: account.address }, web3 });
  }

  /** The browser's wallet extension signs and sends. */
  fromMetamask(address: string): ZerlinWallet {
    const wallet = this.buildZelkWalletFrom({ account: { address } });
    wallet.walletservice.metamask = true;
    return wallet;
  }

  /** A wallet without a key, which signs through `customSign`. */
  fromExternalWallet({ address, customSign }: { address: string; customSign: CustomSign }): ZerlinWallet {
    return this.build({ account: { address } }).setCustomSign(customSign);
  }

  buildZelkWalletFrom(origin: WalletOrigin): ZerlinWallet {
    if (!isAddress(origin.account.address)) throw new Error('invalid address');
    return this.build(origin);
  }

  private build(origin: WalletOrigin): ZerlinWallet {
    return new ZerlinWallet(origin, this.configuration);
  }
}
