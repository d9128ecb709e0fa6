import type { Contract, ReadMethod, TransactionOptions, WriteMethod } from '../../../models/contracts.ts';
import type { SendResult } from '../../../models/send-result.ts';
import { WatchEventName } from '../../../models/watch-event-name.ts';
import type { NodeMethod } from '../../libs/chain-client/contract.ts';
import type { MixedTransaction } from '../../libs/transaction-mapper.ts';
import type { Services } from '../service.ts';
import { toRpcTransaction, send } from './send.ts';

type Methods<Method> = Record<string, (...values: unknown[]) => Method>;
type Needed = Services<'balances' | 'wallet' | 'chain' | 'utils' | 'eventEmitter' | 'ownChanges'>;

/** Binds a contract to the wallet: each method gets a `call` and a `send` that use the wallet's account. */
export class ZerlinContract {
  private readonly contract: Contract<Methods<NodeMethod>>;
  private readonly services: Needed;

  constructor(contract: Contract<Methods<NodeMethod>>, services: Needed) {
    if (!contract) throw new Error('contract is undefined');
    this.contract = contract;
    this.services = services;
  }

  makeZerlin(): Contract<Methods<ReadMethod<unknown> & WriteMethod>> {
    const methods = Object.entries(this.contract.methods).map(([name, create]) => [
      name,
      (...values: unknown[]) => {
        const method = create(...values);
        return {
          ...method,
          call: (transaction?: TransactionOptions) => this.overideCall(transaction, method),
          send: (transaction?: TransactionOptions) => this.overideSend(transaction, method),
        };
      },
    ]);
    return { ...this.contract, methods: Object.fromEntries(methods) };
  }

  /** Also emits the result on the wallet's `watch`, for a host that follows all of its transactions. */
  async overideSend(transaction: TransactionOptions | undefined, method: ReadMethod<unknown>): Promise<SendResult> {
    const result = await send(this.services, method, transaction);
    this.services.eventEmitter.EE.emit(WatchEventName.TransactionMined, result);
    return result;
  }

  /** Has the node sign and send; does not wait until the transaction is mined. */
  async zerlinSignMetamask(transaction: MixedTransaction): Promise<void> {
    await this.services.chain.web3.sendTransaction(toRpcTransaction(transaction));
  }

  async overideCall(transaction: TransactionOptions | undefined, method: NodeMethod) {
    const { ownChanges, wallet } = this.services;
    if (wallet.userCustomCall) return wallet.userCustomCall(transaction, method);
    return ownChanges.ask(method, { from: wallet.address, ...transaction });
  }
}
