import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { NavController } from '@ionic/angular/nav-controller';
import { EMPTY, combineLatest, switchMap, take, timer } from 'rxjs';
import { passportUrl } from '../../../core/platform/app-urls';
import { PassportService } from '../passport.service';
import { ClaimService } from './claim.service';

/** Milliseconds for which the user sees the pending certificate before the real one takes its place. */
const delay = 500;

/** Leads from the page of a pending certificate on to the real one, once its brand has transferred it. */
@Injectable()
export class TransferredCertificateService {
  private readonly claims = inject(ClaimService);
  private readonly navigation = inject(NavController);
  private readonly passport = inject(PassportService);

  constructor() {
    const $isFree = combineLatest([this.passport.$isOnScreen, toObservable(this.claims.isClaiming)]).pipe(
      switchMap(([isOnScreen, isClaiming]) => (isOnScreen && !isClaiming ? timer(delay) : EMPTY)),
    );
    this.passport.$transferred
      .pipe(
        switchMap(() => $isFree),
        take(1),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.navigateToNonPendingCertificate());
  }

  /** It takes the pending one's place in the history, or the way back would lead here again. */
  private navigateToNonPendingCertificate(): void {
    const { network, certificateId } = this.passport.target!;
    void this.navigation.navigateForward(`${passportUrl}/${network}/${certificateId}`, { replaceUrl: true });
  }
}
