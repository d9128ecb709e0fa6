import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { authenticityMarks, certificateDisplayMapper } from '@zerlinprivate/wallet-shared-components/display';
import { Events } from '@zerlinprivate/wallet-shared-components/frame';
import { CertificateCardComponent } from '@zerlinprivate/wallet-shared-components/certificate-card';
import { addIcons } from 'ionicons';
import { arrowBack } from 'ionicons/icons';
import { NavigationService } from '../../../core/platform/navigation.service';
import { PageNetwork } from '../../../core/platform/page-network';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { pageDialogs } from '../../../core/ui/page-dialogs';
import { CertificateReader } from '../../certificates/certificate-reader.service';
import { transfersOut } from '../../certificates/transfers-out';
import { IsAuthGuard, toProveOwnership } from '../../unlock/is-auth.guard';
import { targetOfRoute } from '../passport-route';
import { CertificateLinkDialogs } from '../transfer/certificate-link-dialogs.service';

/** Shows a certificate to its owner as a card, from which they can prove that it is theirs. */
@Component({
  selector: 'app-certificate-card-page',
  imports: [CertificateCardComponent, IonButton, IonContent, IonIcon, IonSpinner, TranslatePipe],
  providers: [pageDialogs],
  templateUrl: './certificate-card.page.html',
  styleUrl: './certificate-card.page.scss',
})
export class CertificateCardPage implements ViewWillEnter {
  private readonly auth = inject(IsAuthGuard);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly linkDialogs = inject(CertificateLinkDialogs);
  private readonly navigation = inject(NavigationService);
  private readonly reader = inject(CertificateReader);

  private readonly target = targetOfRoute(inject(ActivatedRoute).snapshot.params);

  protected readonly certificate = signal<CertificateSummary | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  /** A read that began before the transfer still names the former owner. */
  private readonly isPassedOn = signal(false);
  protected readonly isOwner = computed(() => !this.isPassedOn() && !!this.certificate()?.owner?.isOwner);
  protected readonly certificateDisplay = computed(() => certificateDisplayMapper(this.certificate()));
  protected readonly marks = computed(() => authenticityMarks(this.certificate()));

  constructor() {
    addIcons({ arrowBack });
    inject(PageNetwork).set(this.target?.network);
    transfersOut(inject(Events), this.target)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.isPassedOn.set(true));
  }

  ionViewWillEnter(): void {
    this.eventLogger.logScreen('certificate-card', { certificateId: this.target?.certificateId });
    void this.read();
  }

  protected async read(): Promise<void> {
    this.hasFailed.set(false);
    const certificate = this.target && (await this.reader.read(this.target).catch(() => undefined));
    // The SDK leaves out the parts that it could not read.
    if (certificate?.content && certificate.issuer && certificate.owner) this.certificate.set(certificate);
    else this.hasFailed.set(!this.certificate());
  }

  protected onClickNavBack(): void {
    this.navigation.back();
  }

  protected async generateProof(): Promise<void> {
    const [certificate, { network }] = [this.certificate()!, this.target!];
    if (!(await this.auth.isAuth(toProveOwnership))) return;
    await this.linkDialogs.showProofModal({ certificate, network }, this.dialogs);
  }
}
