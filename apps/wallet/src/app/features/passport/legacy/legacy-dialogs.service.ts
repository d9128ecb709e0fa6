import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { brandImageLogo, shownIssuer, type Answer } from '@zerlinprivate/wallet-shared-components/display';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { firstScreenShown } from '../../../core/platform/first-screen';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { isMissingPart } from '../../../core/reporting/missing-part';
import { Dialogs } from '../../../core/ui/dialogs';
import { PassportHistoryService } from '../history/passport-history.service';
import { loadModals } from '../load-modals';
import { PassportService } from '../passport.service';

const card = 'auto-height middle';

/** Opens the modals of the legacy passport. Each call resolves when its modal is closed. */
@Injectable()
export class LegacyDialogsService {
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly history = inject(PassportHistoryService);
  private readonly loader = inject(LoaderService);
  private readonly passport = inject(PassportService);
  private readonly toaster = inject(ToasterService);
  private readonly zerlin = inject(ZerlinService);

  constructor() {
    const $shown = firstScreenShown(inject(Router));
    void $shown.then(loadModals).catch(() => undefined); // the first tap tries again
  }

  readonly onClickViewCert = singleFlight(async () => {
    const { ProductCertVerifiedComponent } = await this.loader.load(loadModals);
    await this.dialogs.modal(ProductCertVerifiedComponent, {
      inputs: {
        ...this.commonInputs(),
        certificate: this.passport.certificate(),
        network: this.passport.target?.network,
      },
      cssClass: 'auto-height bottom transparent cert',
      showBackdrop: false,
    });
  });

  readonly onClickHistory = singleFlight(async () => {
    const read = () => Promise.all([this.history.getEvents(), this.zerlin.waitForAddress()]);
    const answers = await this.loader.untilBack(read).catch((error: unknown) => {
      if (isMissingPart(error)) throw error;
      return [];
    });
    if (!answers) return;
    const [events, address] = answers;
    if (!events) return this.toaster.toastMessage('Generic.checkConnection');

    const identity = shownIssuer(this.passport.certificate());
    const { ProductInfoHistoryComponent } = await this.loader.load(loadModals);
    await this.dialogs.modal(ProductInfoHistoryComponent, {
      inputs: {
        ...this.commonInputs(),
        events,
        latestEvents: this.history.latest,
        address,
        certificateDisplay: this.passport.certificateDisplay(),
        identityBase: identity,
        brandLogoHeader: brandImageLogo(identity, ['brandLogoHeader']),
        confirmedAnswer: (eventId) => {
          const answer = this.history.answerTo(eventId);
          return answer?.isConfirmed ? answer.answer : undefined;
        },
        onAcceptEvent: ([eventId]) => this.answerEvent('accept', eventId),
        onDeclineEvent: ([eventId]) => this.answerEvent('refuse', eventId),
      },
      cssClass: card,
    });
  });

  async displayCongratModal({ isPending }: { isPending: boolean }): Promise<void> {
    const { CongratOnClaimModalComponent } = await this.loader.prolong(loadModals);
    return this.dialogs.modal(CongratOnClaimModalComponent, {
      inputs: {
        ...this.commonInputs(),
        certificate: this.passport.certificate(),
        logEvent: this.eventLogger.logEvent,
        descriptionKey: isPending ? 'CertificateInfos.claimCongrat.descriptionPending' : null,
        buttonKey: isPending ? 'CertificateInfos.claimCongrat.buttonLabelPending' : null,
      },
      cssClass: card,
    });
  }

  private async answerEvent(answer: Answer, eventId: ZerlinTokenId): Promise<boolean> {
    const send = () => this.history.answerEvent(answer, eventId);
    const isConfirmed = await this.loader.during(send, { fromBlockchain: true });
    const message = answer === 'accept' ? 'CertificateEvents.accepted' : 'CertificateEvents.refused';
    if (isConfirmed) this.toaster.show({ message });
    return isConfirmed;
  }

  private commonInputs() {
    return { certificateId: this.passport.target?.certificateId, logScreen: this.eventLogger.logScreen };
  }
}
