import { Injectable, inject } from '@angular/core';
import { $confirmationTimeout } from '@zerlinprivate/wallet-shared-components/frame';
import { EMPTY, catchError, filter, firstValueFrom, mergeMap, takeUntil, timer } from 'rxjs';
import { ZerlinService } from '../../core/account/zerlin.service';
import { withTimeout } from '../../core/helpers/with-timeout';
import { isHeldBy } from './poap-records';
import { PoapService } from './poap.service';

/** `taken`: somebody else has used the link. `unconfirmed`: the badge may still arrive. */
export type BadgeClaim = 'claimed' | 'taken' | 'unconfirmed';

/** Milliseconds from one look at the queue to the next. */
const queueInterval = 3000;
/** Milliseconds for which a claim that did not end well waits to learn what became of its link. */
const recheckTimeout = 5000;

/** Claims the badge of a claim link, and waits until the badge service has handed it over. */
@Injectable({ providedIn: 'root' })
export class BadgeClaimService {
  private readonly poap = inject(PoapService);
  private readonly zerlin = inject(ZerlinService);

  /** Rejects if the badge was not claimed, and can be tried again. */
  async claim(link: { qr_hash: string; secret: string }): Promise<BadgeClaim> {
    let isAccepted = false;
    try {
      const { queue_uid } = await firstValueFrom(this.poap.claimPOAP(link));
      isAccepted = true;
      if (queue_uid === undefined) return 'unconfirmed';
      await this.waitInQueue(queue_uid);
      return 'claimed';
    } catch (error) {
      // The claim may have succeeded all the same: a reply can get lost, and the app can lie in the background.
      const claim = await withTimeout(recheckTimeout, this.recheck(link.qr_hash)).catch(() => undefined);
      if (claim) return claim;
      if (isAccepted) return 'unconfirmed';
      throw error;
    }
  }

  /** A request that fails or hangs does not end the wait: the next one may get the answer. */
  private waitInQueue(queueId: number | string): Promise<unknown> {
    return firstValueFrom(
      timer(0, queueInterval).pipe(
        mergeMap(() => this.poap.getQueueStatus(queueId).pipe(catchError(() => EMPTY))),
        filter(({ status }) => status.toLowerCase() === 'finish'),
        takeUntil($confirmationTimeout),
      ),
    );
  }

  /** Undefined if the link can still be used. */
  private async recheck(hash: string): Promise<BadgeClaim | undefined> {
    const badge = await firstValueFrom(this.poap.getNFTFromPoapQrHash(hash));
    if (!badge?.claimed) return undefined;
    if (isHeldBy(badge, await this.zerlin.waitForAddress()) === false) return 'taken';
    const { id: eventId } = badge.event;
    const hasArrived = eventId !== undefined && (await this.poap.findTokenIdOfEventIdOfAddress({ eventId }));
    return hasArrived ? 'claimed' : 'unconfirmed';
  }
}
