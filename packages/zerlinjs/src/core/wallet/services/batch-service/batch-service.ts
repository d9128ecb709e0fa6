import type { ContractMethod } from '../../../../models/contracts.ts';
import { nextNonce, noteNonce } from '../../../libs/chain-client/next-nonce.ts';
import { Service } from '../../service.ts';
import { watchPendingTransactions, type BatchRecord } from './watch-pending-transactions.ts';

/** Sends many contract calls at once, with consecutive nonces. */
export class BatchService extends Service<'wallet' | 'chain' | 'configuration' | 'utils'> {
  readonly batchTransactions: [contractAddress: string, encodedCall: string][] = [];

  readonly addToBatch = (method: ContractMethod): this => {
    this.batchTransactions.push([method.contractAddress, method.encodeABI()]);
    return this;
  };

  /** Fails with the records of the transactions that were refused or not mined in time. */
  readonly executeBatch = async (): Promise<string> => {
    const records = await this.services.wallet.queueTransaction(this.submit);
    return this.watchPendingTransaction(records);
  };

  readonly watchPendingTransaction = (records: readonly BatchRecord[]): Promise<string> =>
    watchPendingTransactions(records, this.services.chain.web3.getTransactionReceipt);

  private readonly submit = async (): Promise<BatchRecord[]> => {
    const { wallet, chain, configuration, utils } = this.services;
    const { chainId } = configuration.zerlinConfiguration;
    const { nonce: firstNonce } = await nextNonce(chain.web3, chainId, wallet.address);
    const entries = [...this.batchTransactions];
    // Sign all before sending any, so that the whole batch can be retried if signing fails.
    const signed = await Promise.all(
      entries.map(async ([address, call], position) =>
        wallet.signTransaction(await utils.prepareTransaction(call, address, firstNonce + position)),
      ),
    );
    this.batchTransactions.splice(0, entries.length);

    // Send errors are ignored here: such a transaction gets no receipt and is reported as timed out.
    const replies = await Promise.allSettled(
      signed.map(({ rawTransaction }) => chain.web3.sendRawTransaction(rawTransaction)),
    );
    const firstFailed = replies.findIndex(({ status }) => status === 'rejected');
    const lastAccepted = (firstFailed < 0 ? signed.length : firstFailed) - 1;
    const hash = signed[lastAccepted]?.transactionHash;
    if (hash) noteNonce(chainId, wallet.address, { nonce: firstNonce + lastAccepted, hash });
    const creationDate = new Date(); // taken after sending, so a slow node doesn't use up the timeout
    return signed.map(({ transactionHash, rawTransaction }) => ({
      txHash: transactionHash,
      txRow: rawTransaction,
      creationDate,
    }));
  };
}
