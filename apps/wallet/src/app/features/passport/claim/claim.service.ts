import { ErrorHandler, Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { DiagnosisRecord } from '@zerlin/zerlinjs';
import { LoaderService, ToasterService, confirmationTimeout } from '@zerlinprivate/wallet-shared-components/frame';
import { TimeoutError, firstValueFrom } from 'rxjs';
import { UserService } from '../../../core/account/user.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { withTimeout } from '../../../core/helpers/with-timeout';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackupCheckService } from '../../backup/backup-check.service';
import { PendingNftService } from '../../certificates/pending-nft.service';
import { tokenIdOf } from '../../certificates/token-id-of';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { PassportService } from '../passport.service';

/** Shows the layout's congratulation, and resolves when it is closed. */
export type Congratulate = (claim: { isPending: boolean }) => Promise<unknown>;

/** Milliseconds for which a failed claim waits to learn from the chain who owns the certificate now. */
const recheckTimeout = 5000;

/** Claims a passport's certificate, and leads its new owner through congratulation, PIN and backup reminder. */
@Injectable()
export class ClaimService {
  private readonly auth = inject(IsAuthGuard);
  private readonly backupCheck = inject(BackupCheckService);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly passport = inject(PassportService);
  private readonly pending = inject(PendingNftService);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);

  private readonly params = {
    certificateId: this.passport.target?.certificateId,
    method: this.passport.target?.method,
  };

  readonly claim = singleFlight(async (congratulate: Congratulate): Promise<void> => {
    this.eventLogger.logEvent('onSwipeComplete', this.params);
    const isPending = this.pending.supportsDeferredClaim(this.passport.certificate()!);

    // The collection asks for the reminder as soon as it sees the new certificate.
    const isClaimed = await this.backupCheck.holdReminderDuring(async () => {
      const send = isPending ? () => this.claimFromIssuer() : () => this.claimOnChain();
      if (!(await this.loader.during(send, { fromBlockchain: true }))) return false;
      await congratulate({ isPending });
      if (!(await firstValueFrom(this.user.hasPinCode))) await this.auth.isAuth(); // lets the user choose one
      return true;
    });
    if (isClaimed) await this.backupCheck.displayIfNeededBackUpModal();
  });

  /** A slide after a timeout waits for the transaction that is under way, and sends no second one. */
  private readonly requestOwnership = singleFlight(() =>
    this.passport.withWallet(async ({ methods, address }, { certificateId, passphrase = '' }) => {
      await methods.requestCertificateOwnership(tokenIdOf(certificateId), passphrase);
      this.passport.markAsOwned(address);
    }),
  );

  private async claimOnChain(): Promise<boolean> {
    try {
      await withTimeout(confirmationTimeout, this.requestOwnership());
    } catch (error) {
      // The SDK's error does not tell a rival's claim from an outage, or from a receipt that got lost.
      const owner = await withTimeout(recheckTimeout, this.recheckOwner()).catch(() => 'unknown');
      if (owner !== 'this wallet') {
        this.tellFailure(error, owner === 'rival');
        void this.passport.fetchCertificate();
        return false;
      }
    }
    this.eventLogger.logEvent('onSwipeComplete_success', this.params);
    return true;
  }

  /** Asks the chain itself: a certificate read gets the owner from the indexing API, which lags behind. */
  private recheckOwner(): Promise<'this wallet' | 'rival' | 'unchanged'> {
    return this.passport.withWallet(async ({ address, contracts }, { certificateId }) => {
      const owner = await contracts.smartAssetContract.methods.ownerOf(certificateId).call();
      if (owner === address) {
        this.passport.markAsOwned(address);
        return 'this wallet';
      }
      const formerOwner = this.passport.certificate()?.owner?.address;
      return formerOwner && formerOwner.toLowerCase() !== owner.toLowerCase() ? 'rival' : 'unchanged';
    });
  }

  private tellFailure(error: unknown, isTaken: boolean): void {
    this.eventLogger.logEvent('onSwipeComplete_error', this.params);
    if (isTaken) this.alert('CertificateInfos.claimTaken');
    else this.alert(error instanceof TimeoutError ? 'CertificateInfos.claimUnconfirmed' : 'Error.GenericMessage');
    this.errorHandler.handleError(new Error(`The claim failed: ${reasonOf(error)}`, { cause: this.params }));
  }

  private async claimFromIssuer(): Promise<boolean> {
    const params = { certificateId: this.params.certificateId, type: 'deferredClaim' };
    const { success, nmpError: details } = await this.passport
      .withWallet(({ address }, { passphrase = '' }) =>
        this.pending.deferredClaim(this.passport.certificate()!, passphrase, address),
      )
      .catch(() => ({ success: false, nmpError: undefined }));

    if (success) this.passport.markAsPending();
    else if (details) this.alert(this.translate.instant('Error.GenericMessageWithDetails', { details }) as string);
    else this.alert('Error.GenericMessage');
    this.eventLogger.logEvent(`onPendingSwipeComplete_${success ? 'success' : 'error'}`, params);
    return success;
  }

  private alert(message: string): void {
    this.toaster.alert({ message, buttons: [this.translate.instant('ZerlinAction.Ok') as string] });
  }
}

/** The SDK rejects with a list of diagnoses. Their raw values quote requests, so only the codes are reported. */
function reasonOf(error: unknown): string {
  return Array.isArray(error) ? (error as DiagnosisRecord[]).map(({ code }) => code).join() : String(error);
}
