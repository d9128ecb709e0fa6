import { Injectable, inject, signal } from '@angular/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { singleFlight } from '../../../core/helpers/single-flight';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackupCheckService } from '../../backup/backup-check.service';
import { ClaimSteps } from '../claim/claim-steps.service';
import type { ShowProgress } from '../claim/claim.service';
import { BadgePassportService } from './badge-passport.service';

/** What the user is told of a claim that has not succeeded, or not yet. */
const claimMessages = {
  taken: 'CertificateInfos.claimTaken',
  unconfirmed: 'CertificateInfos.claimUnconfirmed',
  failed: 'Error.GenericMessage',
  unanswered: 'Generic.checkConnection',
};

/** Claims the badge of a passport page, and tells the user how it went. */
@Injectable()
export class ClaimBadgeService {
  private readonly backupCheck = inject(BackupCheckService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly passport = inject(BadgePassportService);
  private readonly steps = inject(ClaimSteps);
  private readonly toaster = inject(ToasterService);

  private readonly claiming = signal(false);
  readonly isClaiming = this.claiming.asReadonly();

  private readonly showLoader: ShowProgress = (work) => this.loader.during(work, { fromBlockchain: true });

  /** `congratulate` shows the layout's congratulation. By default the loader shows the progress. */
  readonly claim = singleFlight(
    (congratulate: () => Promise<unknown>, showProgress: ShowProgress = this.showLoader): Promise<void> => {
      this.claiming.set(true);
      this.eventLogger.logEvent('onSwipeComplete', { certificateId: this.passport.tokenId(), type: 'poap' });
      const claiming = this.steps.lead(() => this.claimOrTell(showProgress), congratulate);
      return claiming.finally(() => this.claiming.set(false));
    },
  );

  private async claimOrTell(showProgress: ShowProgress): Promise<boolean> {
    if ((await this.backupCheck.offerImportBeforeClaim()) === 'failed') return false;
    const claim = await showProgress(() => this.passport.claim()).catch((error: unknown) => {
      console.warn('The badge was not claimed', error);
      return 'unanswered' as const; // without a network the wallet does not open
    });
    if (claim !== 'claimed') this.toaster.alert({ message: claimMessages[claim] });
    return claim === 'claimed';
  }
}
