import type { ContractMethod, TransactionOptions } from '../../../models/contracts.ts';
import type { SendResult, TransactionReceipt } from '../../../models/send-result.ts';
import { noteNonce } from '../../libs/chain-client/next-nonce.ts';
import { isRefusedTransaction } from '../../libs/chain-client/node-error.ts';
import { injectedProvider } from '../../libs/injected-provider.ts';
import { TransactionMapper, type MixedTransaction } from '../../libs/transaction-mapper.ts';
import type { Services } from '../service.ts';
import type { PreparedTransaction } from '../services/utils-service/prepare-transaction.ts';
import { failIfCancelled, type Sending } from './cancellation.ts';
import { resendIfDropped, type SentTransaction } from './resend-if-dropped.ts';
import { submit } from './submit.ts';
import { waitUntilMined, throwSendFailure } from './wait-until-mined.ts';

/** Sends a contract's function as a transaction of the wallet and waits until it is mined. */
export async function send(
  services: Services<'balances' | 'wallet' | 'chain' | 'utils'>,
  method: ContractMethod,
  options?: TransactionOptions,
): Promise<SendResult> {
  const { balances, wallet, utils, chain } = services;
  const prepare = () => utils.prepareTransaction(method.encodeABI(), method.contractAddress, undefined, options);

  if (wallet.isCustomSendTransaction()) return wallet.customSendTransaction(await prepare(), method);

  if (wallet.metamask) {
    const hash = await wallet.queueTransaction(async () => submitToExtension(await prepare()));
    return waitUntilMined(hash, getReceiptFromExtension);
  }

  // Queued: until the node has a transaction, the next one would get the same nonce.
  if (wallet.isRemoteAccount()) {
    const hash = await wallet.queueTransaction(async () =>
      chain.web3.sendTransaction(toRpcTransaction(await prepare())).catch(throwSendFailure),
    );
    return waitUntilMined(hash, chain.web3.getTransactionReceipt);
  }

  const sending: Sending = { cancellations: [] };
  const signAndSubmit = () =>
    wallet.queueTransaction(async () => {
      const transaction = await prepare();
      sending.slot = transaction;
      const { rawTransaction } = await wallet.signTransaction(transaction);
      const hash = await submit(chain.web3, rawTransaction);
      const sent: SentTransaction = { hash, rawTransaction, nonce: Number(transaction.nonce) };
      noteNonce(transaction.chainId, wallet.address, sent);
      return sent;
    });
  return failIfCancelled(sending, async () => {
    const sent = await signAndSubmit().catch(async (error: unknown) => {
      if (!isRefusedTransaction(error) || !(await balances.getsFirstCoin(error))) throw error;
      return signAndSubmit();
    });
    const getReceipt = async (hash: string) => {
      const receipt = await chain.web3.getTransactionReceipt(hash);
      if (receipt) sent.receiptFrom = chain.web3.url;
      return receipt;
    };
    return waitUntilMined(sent.hash, getReceipt, () => resendIfDropped(services, sent));
  });
}

/** The parameter of `eth_sendTransaction`, for a transaction that the node signs. */
export function toRpcTransaction(transaction: MixedTransaction): object {
  const mapper = new TransactionMapper(transaction);
  const { gasLimit: gas, value } = mapper.toSignerTransaction();
  return { ...mapper.toMetamaskTransaction(), gas, value };
}

async function submitToExtension(transaction: PreparedTransaction): Promise<string> {
  const params = [new TransactionMapper(transaction).toMetamaskTransaction()];
  const hash = (await injectedProvider().request({ method: 'eth_sendTransaction', params })) as string;
  if (/^0x0{64}$/.test(hash)) throw new Error('An error occurred while sending the transaction');
  return hash;
}

const getReceiptFromExtension = async (hash: string) =>
  (await injectedProvider().request({
    method: 'eth_getTransactionReceipt',
    params: [hash],
  })) as TransactionReceipt | null;
