import type { ContractMethod, TransactionOptions } from '../../../../models/contracts.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import type { Signature, SignedTransaction } from '../../../../models/signature.ts';
import { queueTransaction } from '../../../libs/promise/queue-transaction.ts';
import type { MixedTransaction } from '../../../libs/transaction-mapper.ts';
import { Service } from '../../service.ts';
import type { Account } from '../../zerlin-wallet.ts';
import type { ReadableTransaction } from '../transaction-readable-service/transaction-readable-service.ts';
import type { PreparedTransaction } from '../utils-service/prepare-transaction.ts';
import { writeUnsigned } from './legacy-transaction.ts';
import { sign } from './sign.ts';

export type CustomSign = (data: string) => Promise<Signature>;
export type CustomCall = (transaction: TransactionOptions | undefined, method: ContractMethod) => unknown;
export type CustomSendTransaction = (
  transaction: PreparedTransaction,
  readable: ReadableTransaction,
) => Promise<object | undefined>;

/** The wallet's account and all signing: with its private key, or through an external signer. */
export class WalletService extends Service<'wallet' | 'configuration' | 'chain' | 'readableTransactions'> {
  account!: Account;
  userCustomSign?: CustomSign;
  userCustomSendTransaction?: CustomSendTransaction;
  userCustomCall?: CustomCall;
  /** The browser's wallet extension signs and sends. */
  metamask = false;

  get address(): string {
    return this.account.address;
  }

  get privateKey(): string | undefined {
    return this.account.privateKey;
  }

  /** An RLP-encoded transaction (hex without "0x") is signed as a transaction, any other text as a message. */
  readonly sign = (data: string, privateKey = this.privateKey): Promise<Signature> =>
    sign(this.services, data, privateKey);

  readonly signProof = this.sign;

  readonly signTransaction = async (transaction: MixedTransaction): Promise<SignedTransaction> => {
    const { signature, messageHash } = await this.sign(writeUnsigned(transaction));
    return { rawTransaction: signature, transactionHash: messageHash };
  };

  /** The node holds the key. */
  readonly isRemoteAccount = (): boolean =>
    !this.privateKey && !this.userCustomSign && !this.metamask && Boolean(this.address);

  readonly isCustomSendTransaction = (): boolean => Boolean(this.userCustomSendTransaction);

  readonly isCustomCall = (): boolean => Boolean(this.userCustomCall);

  /** Passes a transaction to the callback set by `setCustomSendTransaction`. */
  get customSendTransaction() {
    return async (transaction: PreparedTransaction, method: ContractMethod): Promise<SendResult> => {
      const readableTransaction = this.services.readableTransactions.getReadableTransaction({
        data: method,
        transaction,
      });
      const result = await this.userCustomSendTransaction!(transaction, readableTransaction);
      const message = 'message sent through custom send transaction method';
      return { message, ...result, ...transaction, readableTransaction } as unknown as SendResult;
    };
  }

  /** Runs this address's sends one at a time, across wallet instances, so that no two get the same nonce. */
  readonly queueTransaction = <Result>(task: () => Promise<Result>): Promise<Result> =>
    queueTransaction(this.services.configuration.zerlinConfiguration.chainId, this.address, task);
}
