import { Injectable, inject } from '@angular/core';
import { askAgain, withTimeout } from '@zerlin/zerlinjs/promise';
import { confirmationTimer } from '@zerlinprivate/wallet-shared-components/confirmation';
import { EMPTY, catchError, filter, firstValueFrom, map, mergeMap, takeUntil, timer, type Observable } from 'rxjs';
import { ZerlinService } from '../../core/account/zerlin.service';
import { isRefusal, isUnanswered } from '../../core/platform/failures';
import { isHeldBy, type ClaimReply } from './poap-records';
import { PoapService } from './poap.service';

/**
 * `taken`: somebody else has used the link. `unconfirmed`: the badge may still arrive. `failed`: it can be tried again.
 * `unanswered`: the service is out of reach, so it can be tried again too.
 */
export type BadgeClaim = 'claimed' | 'taken' | 'unconfirmed' | 'failed' | 'unanswered';

/** Undefined while the claim is waiting. */
type QueueEnd = 'finished' | 'failed' | undefined;

/** One try to claim a badge, with the id of its message in the queue. */
interface Try {
  queueId?: number | string;
}

/** Milliseconds from one look at the queue to the next. */
const queueInterval = 3000;
/** Milliseconds for which a claim waits to learn from the badge's records what became of it. */
const recordsTimeout = 10_000;

/** Claims the badge of a claim link, and waits until the badge service's records tell what became of it. */
@Injectable({ providedIn: 'root' })
export class BadgeClaimService {
  private readonly poap = inject(PoapService);
  private readonly zerlin = inject(ZerlinService);
  /** The tries of this run that may still bring a badge. */
  private readonly awaited = new Set<Try>();

  /** Rejects if the wallet does not open. Nothing was sent then. */
  async claim(link: { qr_hash: string; secret: string }): Promise<BadgeClaim> {
    await this.zerlin.waitForAddress();
    const current: Try = {};
    this.awaited.add(current);
    const claim = await this.send(link, current);
    if (claim !== 'unconfirmed') this.awaited.delete(current);
    return claim;
  }

  /** Whether a claim of this run may still bring a badge. Asks the queue. */
  async isAwaitingBadge(): Promise<boolean> {
    const ends = [...this.awaited].map(async ({ queueId }) =>
      queueId === undefined ? undefined : firstValueFrom(this.lookAtQueue(queueId), { defaultValue: undefined }),
    );
    return (await Promise.all(ends)).some((end) => end !== 'failed');
  }

  private async send(link: { qr_hash: string; secret: string }, current: Try): Promise<BadgeClaim> {
    let ifSilent: BadgeClaim = 'unconfirmed';
    const reply = await firstValueFrom(this.poap.claimPOAP(link)).catch((error: unknown) => {
      if (isUnanswered(error)) ifSilent = 'unanswered';
      return replyOfError(error);
    });
    const queueId = reply?.queue_uid;
    current.queueId = queueId;
    const queueEnd = queueId === undefined ? undefined : await this.waitInQueue(queueId);

    // Unless the service has said no, its records can be some seconds behind.
    const isRefused = !reply || queueEnd === 'failed';
    const isFinal = (claim: BadgeClaim): boolean => isRefused || claim === 'claimed' || claim === 'taken';
    const claim = await withTimeout(
      recordsTimeout,
      askAgain(() => this.readRecords(link.qr_hash), isFinal),
    ).catch(() => ifSilent);

    if (claim === 'claimed' || claim === 'taken') return claim;
    if (queueEnd === 'failed') return 'failed';
    return queueId === undefined ? claim : 'unconfirmed';
  }

  /** A request that fails or hangs does not end the wait: the next one may get the answer. */
  private waitInQueue(queueId: number | string): Promise<QueueEnd> {
    return firstValueFrom(
      timer(0, queueInterval).pipe(
        mergeMap(() => this.lookAtQueue(queueId)),
        filter((end) => end !== undefined),
        takeUntil(confirmationTimer()),
      ),
      { defaultValue: undefined },
    );
  }

  /** Emits nothing if the request fails. */
  private lookAtQueue(queueId: number | string): Observable<QueueEnd> {
    return this.poap.getQueueStatus(queueId).pipe(
      map(({ status }) => endOfQueue(status)),
      catchError(() => EMPTY),
    );
  }

  /** `failed` if the link can still be used, `unconfirmed` if this wallet has used it and has no badge yet. */
  private async readRecords(hash: string): Promise<BadgeClaim> {
    const link = await firstValueFrom(this.poap.getNFTFromPoapQrHash(hash));
    if (link?.claimed && isHeldBy(link, await this.zerlin.waitForAddress()) === false) return 'taken';
    const eventId = link?.event.id;
    if (eventId !== undefined && (await this.poap.findTokenIdOfEventIdOfAddress({ eventId }))) return 'claimed';
    return link?.claimed ? 'unconfirmed' : 'failed';
  }
}

/** Undefined for a refusal. After any other error the claim may have succeeded all the same. */
function replyOfError(error: unknown): ClaimReply | undefined {
  console.warn('The badge service has not accepted a claim', error);
  return isRefusal(error) ? undefined : {};
}

/** The service has several names for a failure. */
function endOfQueue(status: string): QueueEnd {
  if (/error|fail/i.test(status)) return 'failed';
  return status.toLowerCase() === 'finish' ? 'finished' : undefined;
}
