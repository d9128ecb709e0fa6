import type { ContractMethod, ReadMethod, TransactionOptions, WriteMethod } from '../../../models/contracts.ts';
import type { SendResult } from '../../../models/send-result.ts';
import { blockSince } from '../../libs/chain-client/block-since.ts';
import type { NodeMethod } from '../../libs/chain-client/contract.ts';
import { isRevert } from '../../libs/chain-client/node-error.ts';
import { Service } from '../service.ts';

interface Change {
  answer: unknown;
  block: number;
  /** When the chain had confirmed the change, by `Date.now()`. */
  confirmedAt: number;
}

/** Milliseconds for which a change counts. A node that is still behind it may never catch up. */
const lifetime = 3_600_000;

/**
 * What the wallet's own transactions have changed on the chain. Behind the URL of a node there can be several, and one
 * that has not got to a transaction's block has no say in what it has changed.
 */
export class OwnChanges extends Service<'chain'> {
  private readonly changes = new Map<string, Change>();

  /** Sends `transaction`, which gives `question` this answer. */
  async send<Answer>(transaction: WriteMethod, question: ReadMethod<Answer>, answer: Answer): Promise<SendResult> {
    const result = await transaction.send();
    const block = Number(result.receipt?.blockNumber); // a host's own way to send may give no receipt
    if (block) this.changes.set(keyOf(question), { answer, block, confirmedAt: Date.now() });
    return result;
  }

  /**
   * Asks the node, and once more if the answer contradicts a change of ours, or if the node doesn't know the certificate.
   * The change holds until a node answers that has got to its block.
   */
  async ask(question: NodeMethod, options: TransactionOptions): Promise<unknown> {
    const key = keyOf(question);
    const change = this.changes.get(key);
    if (!change || Date.now() - change.confirmedAt > lifetime) return question.call(options);
    const answer = await question.call(options).catch((error: unknown) => {
      if (!isRevert(error)) throw error;
    });
    if (isSame(answer, change.answer)) return answer;
    try {
      const latest = await question.call(options, await blockSince(this.services.chain.web3, change.block));
      if (!isSame(latest, change.answer) && this.changes.get(key) === change) this.changes.delete(key);
      return latest;
    } catch {
      return change.answer;
    }
  }
}

const keyOf = ({ abi, arguments: values, contractAddress }: ContractMethod): string =>
  [contractAddress, abi.signature, ...values].join().toLowerCase();

/** Addresses come in any letter case. */
const isSame = (left: unknown, right: unknown): boolean => String(left).toLowerCase() === String(right).toLowerCase();
