/*
 * Reads the certificate that the route names and derives from it, through signals, what the card
 * displays and whether the viewer is its owner. Retries and reconnections are handed in as
 * triggers for another read, and a value read before stays in use meanwhile. A transfer event
 * overrules what the certificate says about the owner. A proof of ownership has to pass the unlock
 * guard before its dialog opens.
 */
import { AsyncPipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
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
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { addIcons } from 'ionicons';
import { arrowBack } from 'ionicons/icons';
import { Subject, defer, merge } from 'rxjs';
import { reconnections } from '../../../core/native/app-resume';
import { pathOf } from '../../../core/platform/app-urls';
import { NavigationService } from '../../../core/platform/navigation.service';
import { PageNetwork } from '../../../core/platform/page-network';
import { keepLastValue, readingOf, type Reading } from '../../../core/platform/reading';
import { whileShown } from '../../../core/platform/while-shown';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { pageDialogs } from '../../../core/ui/page-dialogs';
import { CertificateReader } from '../../certificates/reading/certificate-reader.service';
import { withKnownParts } from '../../certificates/reading/known-parts';
import { transfersOut } from '../../certificates/news/transfers-out';
import { IsAuthGuard, toProveOwnership } from '../../unlock/is-auth.guard';
import { targetOfRoute } from '../passport-route';
import { CertificateLinkDialogs } from '../transfer/certificate-link-dialogs.service';

/** Shows a certificate to its owner as a card, from which they can prove that it is theirs. */
@Component({
  selector: 'app-certificate-card-page',
  imports: [
    AsyncPipe,
    CertificateCardComponent,
    FadeInDirective,
    ImageProxyPipe,
    IonButton,
    IonContent,
    IonIcon,
    IonSpinner,
    TranslatePipe,
  ],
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

  /**
   * Taken from the route's snapshot once, so it doesn't follow later changes of the parameters. It
   * can be missing, which read turns into a failure.
   */
  protected readonly target = targetOfRoute(inject(ActivatedRoute).snapshot.params);

  protected readonly retries = new Subject<void>();
  /**
   * The read is wrapped in defer, so each subscription calls it anew instead of getting the result
   * of an old promise. The initial value gives the signals below something to derive from before
   * the first read ends, and toSignal unsubscribes when the page is destroyed.
   */
  private readonly reading = toSignal(
    whileShown(
      pathOf(inject(Router).url),
      () => readingOf(defer(() => this.read())),
      merge(this.retries, reconnections()),
    ).pipe(keepLastValue()),
    { initialValue: { status: 'reading' } as Reading<CertificateSummary> },
  );
  protected readonly certificate = computed(() => this.reading().value);
  protected readonly hasFailed = computed(() => this.reading().status === 'failed');
  /** A read that began before the transfer still names the former owner. */
  private readonly isPassedOn = signal(false);
  /**
   * A transfer wins over whatever the certificate says, and nothing here sets isPassedOn back. A
   * certificate or an owner that is missing counts as not owned.
   */
  protected readonly isOwner = computed(() => !this.isPassedOn() && !!this.certificate()?.owner?.isOwner);
  /**
   * Also runs before the first read is done, when the mapper gets undefined, as does the one for
   * the marks below.
   */
  protected readonly certificateDisplay = computed(() => certificateDisplayMapper(this.certificate()));
  protected readonly marks = computed(() => authenticityMarks(this.certificate()));

  constructor() {
    addIcons({ arrowBack });
    inject(PageNetwork).set(this.target?.network);
    // Subscribed in the constructor because takeUntilDestroyed without an argument needs an
    // injection context. It ends the subscription together with the page.
    transfersOut(inject(Events), this.target)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.isPassedOn.set(true));
  }

  /**
   * Logs each entry and not just the creation, since Ionic can keep a page and show it again.
   */
  ionViewWillEnter(): void {
    this.eventLogger.logScreen('certificate-card', { certificateId: this.target?.certificateId });
  }

  /**
   * Reports trouble by throwing, which rejects the promise and reaches hasFailed by way of the
   * reading's status.
   */
  private async read(): Promise<CertificateSummary> {
    if (!this.target) throw new Error('The route names no certificate');
    // The second argument is false on the first read and true once a certificate is held.
    const read = await this.reader.read(this.target, !!this.certificate());
    // The merge with what is already held comes before the check, so completeness is judged on the
    // merged certificate and not on the new read alone.
    const certificate = withKnownParts(this.certificate(), read);
    // The SDK leaves out the parts that it could not read.
    const isComplete = certificate.content && certificate.issuer && certificate.owner;
    // One missing part out of content, issuer and owner is enough to fail the whole read, so the
    // page doesn't take over an incomplete certificate.
    if (!isComplete) throw new Error('A part of the certificate could not be read');
    return certificate;
  }

  protected onClickNavBack(): void {
    this.navigation.back();
  }

  protected async generateProof(): Promise<void> {
    // Both are taken before the first await, so the proof is for the certificate shown at the
    // click, even if a new read replaces it during the unlock. The assertions require that a
    // certificate has been read before this is called.
    const [certificate, { network }] = [this.certificate()!, this.target!];
    // Without an unlock it stops here, before a proof dialog is opened. The guard also answers
    // false while another PIN page is open.
    if (!(await this.auth.isAuth(toProveOwnership))) return;
    // Hands over the dialog service that this page was given, so the proof is shown through the
    // same instance.
    await this.linkDialogs.showProofModal({ certificate, network }, this.dialogs);
  }
}
