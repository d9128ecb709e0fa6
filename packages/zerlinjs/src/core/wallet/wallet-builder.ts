import type { ZerlinConfiguration } from '../../models/configuration.ts';
import { ZerlinWallet, type WalletOrigin } from './zerlin-wallet.ts';

/** Turns a recovery phrase, a key or an address into a wallet. */
export class ZerlinWalletBuilder {
  private readonly configuration: ZerlinConfiguration;

  constructor(configuration: ZerlinConfiguration) {
    this.configuration = configuration;
  }

  private build(origin: WalletOrigin): ZerlinWallet {
    return new ZerlinWallet(origin, this.configuration);
  }

  readonly readOnlyWallet = (): ZerlinWallet => this.build({ account: { address: `0x${'0'.repeat(40)}` } });
}
