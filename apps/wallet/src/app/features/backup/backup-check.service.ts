import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { topmostDialog } from '../../core/helpers/topmost-dialog';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { Dialogs } from '../../core/ui/dialogs';
import { SessionService } from '../unlock/session.service';
import { readBackupName, type BackupEntry } from './backup-format';
import { BackupService } from './backup.service';

/** Reminds the user to make a backup, and offers the backups in iCloud to a wallet that owns nothing. */
@Injectable({ providedIn: 'root' })
export class BackupCheckService {
  private readonly backup = inject(BackupService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly dialogs = inject(Dialogs);
  private readonly document = inject(DOCUMENT);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly session = inject(SessionService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);
  /** How many calls of `holdReminderDuring` have not ended yet. */
  private holds = 0;

  /**
   * Warns, at most once per run, that the wallet has no backup. While the reminder is held back, or the user is busy
   * with something else, it is left for the next call.
   */
  async displayIfNeededBackUpModal(): Promise<void> {
    const { url } = this.router;
    const [hasRecord, hasFlag] = await Promise.all([
      firstValueFrom(this.backup.hasBackup()),
      firstValueFrom(this.user.getHasBackup()),
    ]);
    if (hasRecord || hasFlag || this.holds || this.session.hasSeenBackupWarnModal) return;
    this.showReminder(url).catch((error: unknown) => console.warn('The reminder of a backup was not shown', error));
  }

  /** Keeps the reminder from opening over a series of dialogs. The caller asks for it afterwards, if it is due. */
  async holdReminderDuring<T>(work: () => Promise<T>): Promise<T> {
    this.holds++;
    try {
      return await work();
    } finally {
      this.holds--;
    }
  }

  /** Offers the backups in the cloud when none of them is this wallet's, unless the user has moved on meanwhile. */
  async openImportWallet(): Promise<void> {
    const { url } = this.router;
    const backups = await this.loader.during(() => this.backupsToOffer());
    if (!backups.length) return;
    const { ImportPopoverComponent } = await import('./restore-cloud/import-popover.component');
    if (this.hasMovedOn(url)) return;
    void this.dialogs.popover(ImportPopoverComponent, { inputs: { backups }, cssClass: 'backup-popover' });
  }

  /** Sets the stored `hasBackup` flag if the cloud holds a backup of this wallet. */
  async checkSecuredBackupAndFlag(): Promise<void> {
    if (await firstValueFrom(this.user.getHasBackup())) return;
    if (await this.includesOwn(await this.backup.getBackupsId())) this.user.setHasBackup();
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
      cssClass: 'auto-height middle light-round',
    });
  }

  private hasMovedOn(fromUrl: string): boolean {
    return this.router.url !== fromUrl || !!this.router.currentNavigation();
  }

  private async backupsToOffer(): Promise<BackupEntry[]> {
    await this.checkSecuredBackupAndFlag();
    if (await firstValueFrom(this.user.getHasBackup())) return [];
    const backups = await this.backup.getBackupsId();
    return backups.length && !(await this.includesOwn(backups)) ? backups : [];
  }

  /** Works for iCloud only, where a backup's `id` is its name. */
  private async includesOwn(backups: readonly { id: string }[]): Promise<boolean> {
    const address = await this.zerlin.waitForAddress();
    return backups.some(({ id }) => readBackupName(id).address === address);
  }
}
