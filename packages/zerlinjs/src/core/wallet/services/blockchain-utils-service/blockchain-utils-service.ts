import { Service } from '../../service.ts';
import { noteCancellation } from '../../zerlin-contract/cancellation.ts';
import { submit } from '../../zerlin-contract/submit.ts';
import { waitUntilMined } from '../../zerlin-contract/wait-until-mined.ts';

export interface CancellationParameters {
  fromNonce?: number;
  /** Inclusive. */
  toNonce?: number;
  gas?: number;
  gasPrice?: number | string;
}

export class BlockchainUtilsService extends Service<'wallet' | 'chain' | 'configuration'> {
  /** Cancels pending transactions in turn: each nonce is reused for a zero-value transfer at a higher gas price. */
  readonly cancelTransactions = async ({
    fromNonce,
    toNonce,
    gas,
    gasPrice,
  }: CancellationParameters): Promise<void> => {
    const { wallet, chain, configuration } = this.services;
    const { chainId, transactionOptions } = configuration.zerlinConfiguration;
    if (fromNonce === undefined) return;

    for (let nonce = fromNonce; nonce <= (toNonce || fromNonce); nonce++) {
      const { rawTransaction } = await wallet.signTransaction({
        nonce,
        to: wallet.address,
        value: '0',
        gas: gas || transactionOptions.gas,
        gasPrice: gasPrice || transactionOptions.gasPrice! * 1.5,
      });
      const submission = submit(chain.web3, rawTransaction);
      noteCancellation({ chainId, from: wallet.address, nonce }, submission);
      await waitUntilMined(await submission, chain.web3.getTransactionReceipt);
    }
  };
}
