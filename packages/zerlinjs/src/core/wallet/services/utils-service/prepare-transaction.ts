import type { TransactionOptions } from '../../../../models/contracts.ts';
import type { Services } from '../../service.ts';

export interface PreparedTransaction extends TransactionOptions {
  nonce: number | string;
  chainId: number;
  from: string;
  data: string;
  to: string;
}

/** Builds a transaction around encoded call data. Fields of `transaction` override the defaults. */
export async function prepareTransaction(
  { wallet, chain, configuration, gasStation }: Services<'wallet' | 'chain' | 'configuration' | 'gasStation'>,
  data: string,
  to: string,
  overrideNonce?: number,
  transaction?: TransactionOptions,
): Promise<PreparedTransaction> {
  const { chainId, transactionOptions } = configuration.zerlinConfiguration;
  const [nonce, gasPrice] = await Promise.all([
    overrideNonce || chain.web3.getTransactionCount(wallet.address, 'pending'),
    gasStation.fetchGas(),
  ]);
  return {
    nonce,
    chainId,
    from: wallet.address,
    data,
    to,
    gasLimit: transactionOptions.gas,
    gasPrice,
    value: '0x00',
    ...transaction,
  };
}
