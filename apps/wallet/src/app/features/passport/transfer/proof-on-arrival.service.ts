import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { filter, firstValueFrom } from 'rxjs';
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

  /** A layout with a dialog of its own sets it. */
  showProof = (own: OwnCertificate): Promise<void> => this.linkDialogs.showProofModal(own, this.dialogs);

  /** Call it after each read. While the owner is unknown, the parameter waits for the next one. */
  async showIfAsked(): Promise<void> {
    if (!(await firstValueFrom(this.$shown, { defaultValue: false }))) return; // the page was left for good
    const { certificate, target } = this.passport;
    const shown = certificate();
    if (!shown?.owner || !this.router.parseUrl(this.router.url).queryParamMap.has('showProof')) return;

    // First, so that neither a reload nor a way back sends another transaction.
    await this.router.navigateByUrl(pathOf(this.router.url), { replaceUrl: true });
    if (!shown.owner.isOwner) {
      this.toaster.show({ message: 'CertificateInfos.actionLink.notTheOwner' });
    } else if (await this.auth.isAuth(toProveOwnership)) {
      await this.showProof({ certificate: shown, network: target!.network });
    }
  }
}
