import { Component, computed, inject, linkedSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { BackupItemComponent, BackupPopoverComponent } from '@zerlinprivate/wallet-shared-components/backup';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import type { BackupStatusRecord } from '../../../core/account/user.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { Dialogs } from '../../../core/ui/dialogs';
import { pageDialogs } from '../../../core/ui/page-dialogs';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { BackupAlertService } from '../backup-alert.service';
import { BackupCloud } from '../backup-cloud';
import { BackupService } from '../backup.service';
import { MissingScopeError } from '../google-drive/missing-scope-error';

type BackupCheck = Partial<BackupStatusRecord> & { isBackedUp: boolean };

const isCloudBackup = ({ type }: BackupStatusRecord): boolean => type !== 'manual';
const isManual = ({ type }: BackupStatusRecord): boolean => type === 'manual';

const notFound = 'Backup.notFound';

/** Lists the kinds of backup with their status. */
@Component({
  selector: 'app-home-backup',
  imports: [BackHeaderComponent, BackupItemComponent, IonContent],
  templateUrl: './home-backup.page.html',
  styleUrl: './home-backup.page.scss',
  providers: [pageDialogs],
})
export class HomeBackupPage {
  private readonly alert = inject(BackupAlertService);
  private readonly backup = inject(BackupService);
  private readonly guard = inject(IsAuthGuard);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly dialogs = inject(Dialogs);
  private readonly toaster = inject(ToasterService);

  protected readonly cloud = inject(BackupCloud);
  protected readonly isCloudOffered = toSignal(this.cloud.$isOffered);

  private readonly records = toSignal(this.backup.$backupCurrentWalletStatus, { initialValue: [] });
  protected readonly lastCheck = this.lastRecord(isCloudBackup);
  /** What the last check has found. "Was backed up" is said only if this page has seen the backup. */
  protected readonly cloudStatus = linkedSignal<BackupCheck, string>({
    source: this.lastCheck,
    computation: ({ isBackedUp, email }, before) => {
      // The drive's text ends with the account's email, which only a check learns.
      if (isBackedUp)
        return this.cloud.needsSignIn && !email ? 'Backup.backupSuccessfull' : this.cloud.texts.isBackedUp;
      const { value = notFound } = before ?? {};
      return value === notFound ? notFound : 'Backup.walletNotBackedup';
    },
  });
  protected readonly cloudButton = computed(() =>
    this.lastCheck().isBackedUp ? 'Backup.validateBackup.label' : 'Backup.activateBackup',
  );
  protected readonly lastManualCheck = this.lastRecord(isManual);

  protected manualBackup(): void {
    void this.navigation.navigateForward('/backup-viewer');
  }

  protected readonly onSubmitAutomaticBackup = singleFlight(async () => {
    const { isBackedUp } = this.lastCheck();
    // A check needs the PIN, too: it signs in to the drive, and the next backup goes to the account chosen there.
    if (!(await this.guard.isAuth({ purpose: this.cloudButton() }))) return;
    await (isBackedUp ? this.validateBackup() : this.automaticBackup());
  });

  private async automaticBackup(): Promise<void> {
    const isWritten = await this.loader.during(async () => {
      const failure = await this.storeBackup();
      if (!failure) await this.recordBackup();
      // The check would show Google's boxes again, before the user has read why.
      else if (!(failure instanceof MissingScopeError)) await this.check(); // there may be an older backup
      return !failure;
    });
    if (!isWritten) return;
    await this.dialogs.popover(BackupPopoverComponent, {
      inputs: { backupType: this.cloud.texts.name, advice: this.cloud.texts.alsoManually },
      cssClass: 'backup-popover',
      resolveEarly: true,
    });
  }

  private async validateBackup(): Promise<void> {
    const isChecked = await this.loader.during(() => this.check());
    if (!isChecked || !this.lastCheck().isBackedUp) return;
    this.toaster.show({ message: 'Backup.validateBackup.onSuccess', position: 'bottom', duration: 5000 });
  }

  /** On failure it tells the user, and returns the error. */
  private async storeBackup(): Promise<unknown> {
    try {
      await this.backup.backupMnemonic();
      return undefined;
    } catch (error) {
      if (error instanceof MissingScopeError) this.alert.tell('Backup.failed', error);
      else {
        console.warn('No backup was written', error);
        this.toaster.show({ message: 'Backup.failed', duration: 2000 });
      }
      return error;
    }
  }

  /** Records the backup by a check, which also learns the account's email. It counts even if the cloud is silent. */
  private async recordBackup(): Promise<void> {
    await this.backup
      .checkBackup()
      .catch(() => firstValueFrom(this.backup.setBackup(Date.now(), true, this.cloud.type)))
      .catch((error: unknown) => console.warn('The new backup was not recorded', error));
  }

  /** Refreshes the backup status. On failure it shows an alert and returns false. */
  private async check(): Promise<boolean> {
    try {
      await this.backup.checkBackup();
      return true;
    } catch (error) {
      this.alert.tell('Backup.validateBackup.onError', error);
      return false;
    }
  }

  private lastRecord(isOfKind: (record: BackupStatusRecord) => boolean) {
    return computed<BackupCheck>(() => this.records().find(isOfKind) ?? { isBackedUp: false });
  }
}
