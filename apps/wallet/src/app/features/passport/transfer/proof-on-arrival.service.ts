import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { Subject, concat, filter, firstValueFrom, switchMap, take, takeUntil } from 'rxjs';
import { pathOf } from '../../../core/platform/app-urls';
import { Dialogs } from '../../../core/ui/dialogs';
import { IsAuthGuard, toProveOwnership } from '../../unlock/is-auth.guard';
import { PassportService } from '../passport.service';
import { CertificateLinkDialogs, type OwnCertificate } from './certificate-link-dialogs.service';

/** Opens the proof of ownership for a link that asks for it by the query parameter `showProof`. */
@Injectable()
export class ProofOnArrivalService {
  private readonly auth = inject(IsAuthGuard);
  private readonly dialogs = inject(Dialogs);
  private readonly linkDialogs = inject(CertificateLinkDialogs);
  private readonly passport = inject(PassportService);
  private readonly router = inject(Router);
  private readonly toaster = inject(ToasterService);
  private readonly $shown = this.passport.$isOnScreen.pipe(filter(Boolean), takeUntilDestroyed());
  private readonly asked = new Subject<Promise<void>>();

  /** A layout with a dialog of its own sets it. */
  showProof = (own: OwnCertificate): Promise<void> => this.linkDialogs.showProofModal(own, this.dialogs);

  constructor() {
    const { $certificateRead, $isOnScreen } = this.passport;
    const $left = $isOnScreen.pipe(filter((isOnScreen) => !isOnScreen));
    this.asked
      .pipe(
        // While the owner is unknown, the proof waits for the next read, but not for the user's next visit.
        switchMap((read) =>
          concat(read, $certificateRead).pipe(
            filter(() => !!this.passport.certificate()?.owner),
            take(1),
            takeUntil($left),
          ),
        ),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.showOrRefuse());
  }

  /** Call it at each entry, with the read that this has begun. */
  async showIfAsked(read: Promise<void>): Promise<void> {
    if (!(await firstValueFrom(this.$shown, { defaultValue: false }))) return; // the page was left for good
    if (!this.router.parseUrl(this.router.url).queryParamMap.has('showProof')) return;
    // First, so that neither a reload nor a way back sends another transaction.
    await this.router.navigateByUrl(pathOf(this.router.url), { replaceUrl: true });
    this.asked.next(read);
  }

  private async showOrRefuse(): Promise<void> {
    const certificate = this.passport.certificate()!;
    if (!certificate.owner!.isOwner) {
      this.toaster.show({ message: 'CertificateInfos.actionLink.notTheOwner' });
    } else if (await this.auth.isAuth(toProveOwnership)) {
      await this.showProof({ certificate, network: this.passport.target!.network });
    }
  }
}
