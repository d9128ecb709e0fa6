import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { Interruptions, LoaderService, injectLazily } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { topmostDialog } from '../../core/helpers/topmost-dialog';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { Dialogs } from '../../core/ui/dialogs';
import { SessionService } from '../unlock/session.service';
import { BackupCloud } from './backup-cloud';
import { BackupService } from './backup.service';
import type { ImportOutcome } from './restore-cloud/import-popover.component';

/** Milliseconds after which the reminder comes without an answer of iCloud. */
const iCloudTimeout = 3000;

/** Reminds the user to make a backup, and offers the backups in iCloud to a wallet that owns nothing. */
@Injectable({ providedIn: 'root' })
export class BackupCheckService {
  private readonly backup = inject(BackupService);
  private readonly cloud = inject(BackupCloud);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly interruptions = inject(Interruptions);
  private readonly importOffer = injectLazily(() => import('./import-offer').then((m) => m.ImportOffer));
  private readonly loader = inject(LoaderService);
  private readonly dialogs = inject(Dialogs);
  private readonly document = inject(DOCUMENT);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly session = inject(SessionService);

  /**
   * Warns, at most once per run, that the wallet has no backup. While interruptions are held back, or the user is busy
   * with something else, it is left for the next call.
   */
  async displayIfNeededBackUpModal(): Promise<void> {
    const { url } = this.router;
    if (this.session.hasSeenBackupWarnModal || (await this.isBackedUp()) || this.interruptions.areHeld) return;
    this.showReminder(url).catch((error: unknown) => console.warn('The reminder of a backup was not shown', error));
  }

  /** Offers the backups in iCloud to a wallet that owns nothing. The drive would ask the user to sign in. */
  async openImportWallet(): Promise<void> {
    const { url } = this.router;
    if (!this.cloud.needsSignIn) await (await this.importOffer()).make(() => this.hasMovedOn(url));
  }

  /** Makes the same offer before a claim, since a later import would cost what was claimed. Never rejects. */
  async offerImportBeforeClaim(): Promise<ImportOutcome> {
    if (this.cloud.needsSignIn) return undefined;
    try {
      const offer = await this.loader.during(() => this.importOffer());
      return await offer.makeBeforeClaim();
    } catch (error) {
      console.warn('No import was offered before a claim', error);
      return undefined;
    }
  }

  /** Asks iCloud too, which needs no sign-in: a reinstalled app has no record of its backup. */
  private async isBackedUp(): Promise<boolean> {
    if (await firstValueFrom(this.backup.hasBackup())) return true;
    if (this.cloud.needsSignIn) return false;
    const check = withTimeout(iCloudTimeout, this.backup.checkBackup()).catch(() => undefined);
    const { backups = [], address } = (await check) ?? {};
    return backups.some((record) => record.address === address && record.isBackedUp);
  }

  private async showReminder(askedAt: string): Promise<void> {
    const { BackUpWarnModalComponent } = await import('@zerlinprivate/wallet-shared-components/backup');
    const isBusy = this.hasMovedOn(askedAt) || this.loader.isVisible || !!topmostDialog(this.document);
    if (isBusy || this.session.hasSeenBackupWarnModal) return;
    this.session.hasSeenBackupWarnModal = true;
    await this.dialogs.modal(BackUpWarnModalComponent, {
      inputs: {
        navigateToBackup: () => this.navigation.navigateForward('/home-backup'),
        logScreen: this.eventLogger.logScreen,
      },
      cssClass: 'auto-height middle',
    });
  }

  private hasMovedOn(fromUrl: string): boolean {
    return this.router.url !== fromUrl || !!this.router.currentNavigation();
  }
}
