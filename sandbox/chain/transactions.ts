import {
  formatTransactionReceipt,
  type Address,
  type Hex,
  type RpcTransactionReceipt,
  type TransactionReceipt,
} from 'viem';
import { privateKeyToAccount } from 'viem/accounts';
import type { Anvil } from './anvil.ts';

export interface Transaction {
  /** Omit it to deploy `data` as a contract. */
  to?: Address;
  data: Hex;
  gas: bigint;
}

/** Several transactions go out together and are mined in their order. Resolves with the receipt of the last. */
export type Send = (privateKey: Hex, ...transactions: Transaction[]) => Promise<TransactionReceipt>;

/** Signs, sends and waits until mined. Calls are queued, so that parallel ones don't use the same nonce. */
export function sender(node: Anvil, chainId: number): Send {
  const sendNow: Send = async (privateKey, ...transactions) => {
    const account = privateKeyToAccount(privateKey);
    const firstNonce = Number(await node.request('eth_getTransactionCount', [account.address, 'pending']));
    const receipts = transactions.map(async (transaction, index) => {
      const nonce = firstNonce + index;
      // Gas price 0, so that the sandbox's own accounts need no coins.
      const signed = await account.signTransaction({ type: 'legacy', chainId, nonce, gasPrice: 0n, ...transaction });
      const receipt = formatTransactionReceipt(
        (await node.request('eth_sendRawTransactionSync', [signed])) as RpcTransactionReceipt,
      );
      if (receipt.status === 'reverted') throw new Error(`The chain reverted transaction ${receipt.transactionHash}`);
      return receipt;
    });
    return (await Promise.all(receipts)).at(-1)!;
  };
  let previous: Promise<unknown> = Promise.resolve();
  return (privateKey, ...transactions) => {
    const sent = previous.then(() => sendNow(privateKey, ...transactions));
    previous = sent.catch(() => undefined);
    return sent;
  };
}
