import { Service } from '../../service.ts';
import type { Account } from '../../zerlin-wallet.ts';

/** The wallet's account and all signing with it. */
export class WalletService extends Service<'configuration' | 'readableTransactions'> {
  account!: Account;

  get address(): string {
    return this.account.address;
  }

  get privateKey(): string | undefined {
    return this.account.privateKey;
  }
}
