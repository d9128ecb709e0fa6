import { keccak256, type Hex } from 'viem';
import type { ChainClient } from '../../libs/chain-client/chain-client.ts';
import { isRefusedTransaction } from '../../libs/chain-client/node-error.ts';
import { askAgain } from '../../libs/promise/ask-again.ts';
import { UnreachableError } from '../../libs/unreachable-error.ts';
import { untilAnswered } from './until-answered.ts';
import { throwSendFailure } from './wait-until-mined.ts';

/**
 * Sends a signed transaction, and resolves with its hash once the node has it. After a failure the node is asked for
 * that hash: the reply may have got lost, or be the refusal of a second copy, since browsers repeat a cut-off request.
 */
export async function submit(node: ChainClient, rawTransaction: string, isRepeated = false): Promise<string> {
  try {
    return await node.sendRawTransaction(rawTransaction);
  } catch (error) {
    const hash = keccak256(rawTransaction as Hex);
    const isKnown = () => untilAnswered(async () => (await node.getTransaction(hash)) !== null);
    // A node or gateway that gave up waiting may have passed it on or not. Of two copies, only one is ever carried out.
    const mayBeLost = !isRepeated && !(error instanceof UnreachableError || isRefusedTransaction(error));
    // There can be several nodes behind one address, and the next one may learn of the transaction a moment later.
    const found = await askAgain(isKnown, (known) => known !== false || mayBeLost || isFinal(error));
    if (found !== false) return hash;
    return mayBeLost ? submit(node, rawTransaction, true) : throwSendFailure(error as Error);
  }
}

/** The nonce was free a moment ago. If it is used now, a copy of the transaction may have been mined. */
const isFinal = (error: unknown): boolean =>
  isRefusedTransaction(error) && !/nonce (is )?too low|OldNonce/i.test(String(error));
