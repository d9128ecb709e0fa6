import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { SessionService } from '../unlock/session.service';
import { readBackupName } from './backup-name';
import { BackupService } from './backup.service';

/** Reminds of a backup, and offers those that the user's iCloud holds to a wallet that owns nothing. */
@Injectable({ providedIn: 'root' })
export class BackupCheckService {
  private readonly backup = inject(BackupService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly modals = inject(ModalController);
  private readonly navigation = inject(NavController);
  private readonly popovers = inject(PopoverController);
  private readonly session = inject(SessionService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  /** Warns once in a run that the wallet has no backup. */
  async displayIfNeededBackUpModal(): Promise<void> {
    const [hasRecord, hasFlag] = await Promise.all([
      firstValueFrom(this.backup.hasBackup()),
      firstValueFrom(this.user.getHasBackup()),
    ]);
    if (hasRecord || hasFlag || this.session.hasSeenBackupWarnModal) return;
    this.session.hasSeenBackupWarnModal = true;
    try {
      const { BackUpWarnModalComponent } = await import('@zerlinprivate/wallet-shared-components');
      const modal = await this.modals.create({
        component: BackUpWarnModalComponent,
        componentProps: {
          navigateToBackup: () => this.navigation.navigateForward('/home-backup'),
          logScreen: this.eventLogger.logScreen,
        },
        cssClass: 'auto-height middle light-round',
      });
      await modal.present();
    } catch (error) {
      console.warn('The reminder of a backup was not shown', error);
    }
  }

  /** Offers the backups in the cloud when none of them is this wallet's. */
  async openImportWallet(): Promise<void> {
    this.loader.showLoader();
    try {
      await this.checkSecuredBackupAndFlag();
      if (await firstValueFrom(this.user.getHasBackup())) return;
      const backups = await this.backup.getBackupsId();
      if (!backups.length || (await this.includesOwn(backups))) return;
      const { ImportPopoverComponent } = await import('./restore-cloud/import-popover.component');
      const popover = await this.popovers.create({
        component: ImportPopoverComponent,
        componentProps: { backups },
        cssClass: 'backup-popover',
        translucent: true,
      });
      await popover.present();
    } finally {
      this.loader.dismiss();
    }
  }

  /** Remembers for good that the cloud holds a backup of this wallet. */
  async checkSecuredBackupAndFlag(): Promise<void> {
    if (await firstValueFrom(this.user.getHasBackup())) return;
    if (await this.includesOwn(await this.backup.getBackupsId())) this.user.setHasBackup();
  }

  /** In iCloud, where a backup's `id` is its name. */
  private async includesOwn(backups: readonly { id: string }[]): Promise<boolean> {
    const address = await firstValueFrom(this.zerlin.$address);
    return backups.some(({ id }) => readBackupName(id).address === address);
  }
}
