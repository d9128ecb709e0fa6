import type { TransactionOptions } from '../../../../models/contracts.ts';
import { nextNonce, type NextNonce } from '../../../libs/chain-client/next-nonce.ts';
import type { Services } from '../../service.ts';

export interface PreparedTransaction extends TransactionOptions {
  nonce: number | string;
  chainId: number;
  from: string;
  data: string;
  to: string;
}

/** What the chain says about the wallet's next transaction. */
interface Terms extends NextNonce {
  gasPrice: number | string | undefined;
}

export async function readTerms(
  { wallet, chain, configuration, gasStation }: Services<'wallet' | 'chain' | 'configuration' | 'gasStation'>,
  overrideNonce?: number,
): Promise<Terms> {
  const { chainId } = configuration.zerlinConfiguration;
  const [next, gasPrice] = await Promise.all([
    overrideNonce ? { nonce: overrideNonce, extraGas: 0 } : nextNonce(chain.web3, chainId, wallet.address),
    gasStation.fetchGas(),
  ]);
  return { ...next, gasPrice };
}

/** Builds a transaction around encoded call data. Fields of `transaction` override the defaults. */
export function prepareTransaction(
  { wallet, configuration }: Services<'wallet' | 'configuration'>,
  data: string,
  to: string,
  { nonce, extraGas, gasPrice }: Terms,
  transaction?: TransactionOptions,
): PreparedTransaction {
  const { chainId, transactionOptions } = configuration.zerlinConfiguration;
  return {
    nonce,
    chainId,
    from: wallet.address,
    data,
    to,
    gasLimit: transactionOptions.gas && transactionOptions.gas + extraGas,
    gasPrice,
    value: '0x00',
    ...transaction,
  };
}
