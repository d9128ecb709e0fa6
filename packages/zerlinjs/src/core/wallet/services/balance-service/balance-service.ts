import { creditNameToType, creditTypeEnum, type CreditType } from '../../../../models/credit.ts';
import { lacksCoins } from '../../../libs/chain-client/node-error.ts';
import { askAgain } from '../../../libs/promise/ask-again.ts';
import { memoizeFetch } from '../../../libs/promise/memoize-fetch.ts';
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

  /**
   * Whether the wallet has got its first coin after a node's refusal of a transaction. It waits for that up to 30 seconds:
   * the maker's gateway sends one to a newcomer who has asked for a nonce, which can take some blocks.
   */
  readonly getsFirstCoin = async (refusal: unknown): Promise<boolean> => {
    const { address } = this.services.wallet;
    return (await this.hasCoins(address).catch(() => true)) ? lacksCoins(refusal) : this.firstCoin(address);
  };

  /** One wait for all transactions, and none for another minute if it was in vain. */
  private readonly firstCoin = memoizeFetch(
    (address) => askAgain(() => this.hasCoins(address).catch(() => false), Boolean, 30_000),
    60_000,
  );

  private readonly hasCoins = async (address: string): Promise<boolean> =>
    BigInt(await this.balanceOfPoa(address)) > 0n;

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
