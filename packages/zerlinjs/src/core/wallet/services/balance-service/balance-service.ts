import { creditNameToType, creditTypeEnum, type CreditType } from '../../../../models/credit.ts';
import { Service } from '../../service.ts';

/** Balances as decimal strings in the smallest unit. The address defaults to the wallet's own. */
export class BalanceService extends Service<'contracts' | 'wallet' | 'chain'> {
  /** The Zelk balance in its smallest unit (10^-18 Zelk). */
  readonly balanceOfQent = async (address = this.services.wallet.address): Promise<string> =>
    this.services.contracts.zelkContract.methods.balanceOf(address).call();

  readonly balanceOfZelk = this.balanceOfQent;

  /** Whole tokens. */
  readonly balanceOfZelkReadable = async (address?: string): Promise<string> =>
    String(BigInt(await this.balanceOfQent(address)) / 10n ** 18n);

  /** The chain's own coin. */
  readonly balanceOfPoa = async (address = this.services.wallet.address): Promise<string> =>
    this.services.chain.web3.getBalance(address);

  readonly getCreditPrice = async (creditType: CreditType): Promise<string> =>
    this.services.contracts.storeContract.methods.getCreditPrice(creditNumber(creditType)).call();

  readonly balanceOfCredit = async (creditType: CreditType, address = this.services.wallet.address): Promise<string> =>
    this.services.contracts.creditHistoryContract.methods.balanceOf(address, creditNumber(creditType)).call();
}

export function creditNumber(creditType: CreditType): number {
  if (!Object.values(creditTypeEnum).includes(creditType)) {
    throw new Error(`this credit type does not exist !!! ${creditType}`);
  }
  return creditNameToType[creditType];
}
