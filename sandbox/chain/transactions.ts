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

export type Send = (privateKey: Hex, transaction: Transaction) => Promise<TransactionReceipt>;

/**
 * Signs, sends and waits until mined. One goes out at a time: parallel ones would use the same nonce, and the chain
 * can strand a transaction that arrives while the one before it is being mined.
 */
export function sender(node: Anvil, chainId: number): Send {
  const sendNow: Send = async (privateKey, transaction) => {
    const account = privateKeyToAccount(privateKey);
    const nonce = Number(await node.request('eth_getTransactionCount', [account.address, 'pending']));
    // Gas price 0, so that the sandbox's own accounts need no coins.
    const signed = await account.signTransaction({ type: 'legacy', chainId, nonce, gasPrice: 0n, ...transaction });
    const receipt = formatTransactionReceipt(
      (await node.request('eth_sendRawTransactionSync', [signed])) as RpcTransactionReceipt,
    );
    if (receipt.status === 'reverted') throw new Error(`The chain reverted transaction ${receipt.transactionHash}`);
    return receipt;
  };
  let previous: Promise<unknown> = Promise.resolve();
  return (privateKey, transaction) => {
    const sent = previous.then(() => sendNow(privateKey, transaction));
    previous = sent.catch(() => undefined);
    return sent;
  };
}
