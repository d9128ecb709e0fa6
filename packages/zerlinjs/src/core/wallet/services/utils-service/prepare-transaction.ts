import type { TransactionOptions } from '../../../../models/contracts.ts';
import type { Services } from '../../service.ts';

export interface PreparedTransaction extends TransactionOptions {
  nonce: number | string;
  chainId: number;
  from: string;
  data: string;
  to: string;
}

/** What the chain says about the wallet's next transaction. */
interface Terms {
  nonce: number;
  gasPrice: number | string | undefined;
}

export async function readTerms(
  { wallet, chain, gasStation }: Services<'wallet' | 'chain' | 'gasStation'>,
  overrideNonce?: number,
): Promise<Terms> {
  const [nonce, gasPrice] = await Promise.all([
    overrideNonce || chain.web3.getTransactionCount(wallet.address, 'pending'),
    gasStation.fetchGas(),
  ]);
  return { nonce, gasPrice };
}

/** Builds a transaction around encoded call data. Fields of `transaction` override the defaults. */
export function prepareTransaction(
  { wallet, configuration }: Services<'wallet' | 'configuration'>,
  data: string,
  to: string,
  { nonce, gasPrice }: Terms,
  transaction?: TransactionOptions,
): PreparedTransaction {
  const { chainId, transactionOptions } = configuration.zerlinConfiguration;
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
