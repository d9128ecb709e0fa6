import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { singleFlight } from '../../../core/helpers/single-flight';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { Dialogs } from '../../../core/ui/dialogs';
import { pageDialogs } from '../../../core/ui/page-dialogs';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { BackupAlertService } from '../backup-alert.service';
import { BackupCloud } from '../backup-cloud';
import type { BackupEntry } from '../backup-format';
import { BackupService } from '../backup.service';
import { ImportPopoverComponent } from '../restore-cloud/import-popover.component';

/** Offers the ways to restore a wallet: from the cloud, or by its recovery phrase. */
@Component({
  selector: 'app-home-import',
  imports: [BackHeaderComponent, IonButton, IonContent, TranslatePipe],
  templateUrl: './home-import.page.html',
  styleUrl: './home-import.page.scss',
  providers: [pageDialogs],
})
export class HomeImportPage {
  private readonly alert = inject(BackupAlertService);
  private readonly backup = inject(BackupService);
  private readonly guard = inject(IsAuthGuard);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly dialogs = inject(Dialogs);

  protected readonly cloud = inject(BackupCloud);
  protected readonly isCloudOffered = toSignal(this.cloud.$isOffered);

  protected readonly openImportWallet = singleFlight(async () => {
    // Only the owner signs in to the drive: the next backup goes to the account that was chosen there.
    if (!(await this.guard.isAuth({ purpose: 'Backup.importBackupButton' }))) return;
    try {
      const backups = await this.loader.untilBack(() => this.listBackups());
      if (!backups) return;
      await this.dialogs.popover(ImportPopoverComponent, {
        inputs: { backups },
        cssClass: 'backup-popover',
        resolveEarly: true,
      });
    } catch (error) {
      this.alert.tell('Backup.importBackup.onError', error);
    }
  });

  protected readonly manualImport = singleFlight(async () => {
    try {
      if (await this.backup.alertIfImportBackupNotSafe()) await this.navigation.navigateForward('/backup-import');
    } catch (error) {
      this.alert.tell('Backup.importBackup.onError', error);
    }
  });

  private async listBackups(): Promise<BackupEntry[]> {
    const backups = await this.backup.getBackupsId();
    if (!backups.length) await this.backup.logout(); // so that the user can pick another account at the next try
    return backups;
  }
}
