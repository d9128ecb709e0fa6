import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { isRefusedTransaction, nextNonce, noteNonce, queueTransaction, type ChainClient } from '@zerlin/zerlinjs/kit';
import { keccak256, type Hex } from 'viem';
import type { PrivateKeyAccount } from 'viem/accounts';
import { estimateMaxPriorityFeePerGas } from 'viem/actions';
import type { DappTransaction } from './dapp-transaction';

export const addressMismatch = 'Address requested does not match active account';

/** Nobody knows whether the transaction was sent. The user must be told, as sending it again could pay twice. */
export class MaybeSentError extends Error {
  constructor(hash: Hex) {
    super(`The node did not answer. Transaction ${hash} may have been sent: look before you repeat it`);
  }
}

/** What the user reads of a failed request, as a translation key. Empty where the error modal's own text will do. */
export const textOfFailure = (error: unknown): string =>
  error instanceof MaybeSentError ? 'WalletConnect.error.maybeSent' : '';

/** The wallet's key on one chain. */
export interface Signer {
  readonly account: PrivateKeyAccount;
  readonly chainId: number;
  /** Absent on a chain that the wallet has no node of: there it signs only what is complete. */
  readonly node?: ChainClient;
  /** It took too long: the caller is soon told so, and nothing may be sent after that. */
  expired?: boolean;
}

/**
 * Completes only the nonce, and a tip within the price. The transaction brings its gas and its price, so that nobody pays
 * more than was shown.
 */
export async function signTransaction(signer: Signer, transaction: DappTransaction): Promise<Hex> {
  const { signed } = await signWithNonce(signer, transaction);
  return signed;
}

async function signWithNonce(signer: Signer, transaction: DappTransaction): Promise<{ signed: Hex; nonce: number }> {
  const { account, chainId } = signer;
  const { from = account.address, to, data, value, gas, gasPrice, maxFeePerGas, accessList } = transaction;
  if (!isSameAddress(from, account.address)) throw new Error(addressMismatch);
  if ((transaction.chainId ?? chainId) !== chainId) throw new Error('The transaction is for another chain');
  if (gas === undefined) throw new Error('The transaction has no gas limit');

  const { nonce, extraGas } =
    transaction.nonce === undefined
      ? await nextNonce(nodeOf(signer), chainId, from)
      : { nonce: transaction.nonce, extraGas: 0 };
  const call = { to, data, value, chainId, nonce, gas: gas + BigInt(extraGas), accessList };
  if (maxFeePerGas !== undefined) {
    const maxPriorityFeePerGas = await tipOf(signer, transaction, maxFeePerGas);
    const type = 'eip1559';
    return { signed: await account.signTransaction({ ...call, type, maxFeePerGas, maxPriorityFeePerGas }), nonce };
  }
  if (gasPrice === undefined) throw new Error('The transaction has no price');
  return { signed: await account.signTransaction({ ...call, gasPrice }), nonce };
}

/** Resolves with the hash once the node has the transaction. Sends it once: a second time could pay twice. */
export function sendTransaction(signer: Signer, transaction: DappTransaction): Promise<Hex> {
  return queueTransaction(signer.chainId, signer.account.address, async () => {
    const { signed, nonce } = await signWithNonce(signer, transaction);
    if (signer.expired) throw new Error('This took too long');
    const hash = await broadcast(nodeOf(signer), signed);
    noteNonce(signer.chainId, signer.account.address, { nonce, hash });
    return hash;
  });
}

async function broadcast(node: ChainClient, signed: Hex): Promise<Hex> {
  const hash = keccak256(signed);
  try {
    await node.sendRawTransaction(signed);
    return hash;
  } catch (error) {
    // It may have arrived although the answer got lost, or twice, which the node refuses.
    const found = await node.getTransaction(hash).catch(() => undefined);
    if (found) return hash;
    if (found === null && isRefusedTransaction(error)) throw error;
    throw new MaybeSentError(hash);
  }
}

async function tipOf(signer: Signer, { maxPriorityFeePerGas }: DappTransaction, most: bigint): Promise<bigint> {
  const tip = maxPriorityFeePerGas ?? (await estimateMaxPriorityFeePerGas(nodeOf(signer).client));
  return tip < most ? tip : most;
}

function nodeOf({ node, chainId }: Signer): ChainClient {
  if (!node) throw new Error(`The wallet has no node of chain ${chainId}`);
  return node;
}
