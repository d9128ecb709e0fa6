import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { runInQueue, withTimeout } from '@zerlin/zerlinjs/promise';
import { filter, firstValueFrom, map } from 'rxjs';
import { ZerlinService, walletTimeout } from '../../../core/account/zerlin.service';
import { IssuerApprovals, keyOfIssuer } from './issuer-approvals';

const questionsAtOnce = 10;

const retryDelay = 30_000;

/** Asks the chain which issuers are approved, for `IssuerApprovals`. */
@Injectable({ providedIn: 'root' })
export class ApprovalReader {
  private readonly approvals = inject(IssuerApprovals);
  private readonly zerlin = inject(ZerlinService);
  /** The keys of the questions by network, since one that is out of reach must not hold up the others. */
  private readonly waiting = new Map<string, Set<string>>();

  /** What the chain said when it was last asked, else its first answer. Undefined if that takes too long. */
  async answerOn(network: Network, issuer: string): Promise<boolean | undefined> {
    this.approvals.isApproved(network, issuer); // so that the chain is asked
    const $answer = this.approvals.$answers.pipe(
      map((answers) => answers[keyOfIssuer(network, issuer)]),
      filter((answer) => answer !== undefined),
    );
    return withTimeout(walletTimeout, firstValueFrom($answer)).catch(() => undefined);
  }

  /** Repeats the question until there is an answer. */
  ask(key: string): void {
    const [network = ''] = key.split('/');
    const waiting = this.waiting.get(network) ?? new Set();
    this.waiting.set(network, waiting.add(key));
    void runInQueue(waiting, () => this.askNext(network as Network, waiting));
  }

  /** Each update is stored and redraws the lists, so the answers come in batches. */
  private async askNext(network: Network, waiting: Set<string>): Promise<void> {
    const keys = [...waiting].slice(0, questionsAtOnce);
    if (!keys.length) return;
    for (const key of keys) waiting.delete(key);

    const wallet = this.zerlin.waitForWallet(network, walletTimeout);
    const isApproved = async (issuer: string): Promise<boolean> =>
      (await wallet).contracts.identityContract.methods.addressIsApproved(issuer).call();
    const replies = keys.map(async (key): Promise<[string, boolean][]> => {
      try {
        return [[key, await withTimeout(walletTimeout, isApproved(key.split('/')[1]!))]];
      } catch (error) {
        console.warn(`The approval of ${key} could not be read`, error);
        setTimeout(() => this.ask(key), retryDelay);
        return [];
      }
    });
    const answers = (await Promise.all(replies)).flat();
    if (answers.length) await this.approvals.keep(Object.fromEntries(answers));
  }
}
