import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { catchError, defer, forkJoin, of, switchMap, timeout, type Observable } from 'rxjs';
import { ZerlinService } from '../../core/account/zerlin.service';
import { readTimeout } from './read-timeout';

export interface LostStatus {
  isMissing: boolean;
  isStolen: boolean;
}

/** The flags that the protocol keeps for a product that is missing or stolen. */
@Injectable({ providedIn: 'root' })
export class MissingStolenService {
  private readonly zerlin = inject(ZerlinService);

  /** Emits once. Both flags are false if they can't be read. */
  isLostOrStolen(certificateId: ZerlinTokenId, network: Network): Observable<LostStatus> {
    return defer(() => this.zerlin.waitForWallet(network)).pipe(
      switchMap(({ methods }) =>
        forkJoin({ isMissing: methods.isMissing(certificateId), isStolen: methods.isStolen(certificateId) }),
      ),
      timeout(readTimeout),
      catchError((error: unknown) => {
        console.warn('Error isMissing isStolen ', error);
        return of({ isMissing: false, isStolen: false });
      }),
    );
  }
}
