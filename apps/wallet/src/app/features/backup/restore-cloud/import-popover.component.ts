import { Component, computed, inject, input, linkedSignal, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { LoaderService, TitleIconComponent } from '@zerlinprivate/wallet-shared-components';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom, retry, switchMap } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { CloudStore } from '../../../core/native/cloud-store';
import { collectionUrl } from '../../../core/platform/app-urls';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { SentryErrorHandler } from '../../../core/reporting/sentry-error-handler';
import { OwnerConsent } from '../../unlock/owner-consent';
import { SessionService } from '../../unlock/session.service';
import { BackupAlertService } from '../backup-alert.service';
import { BackupCloud } from '../backup-cloud';
import { newestFirst, type BackupEntry } from '../backup-format';
import { BackupService } from '../backup.service';

/** How an import has ended. Undefined if the user did not want one. */
export type ImportOutcome = 'imported' | 'failed' | undefined;

/** The app would freeze over a list of thousands, which a damaged iCloud can hold. */
const mostShown = 100;

/** Lists the backups found in the cloud, and replaces the wallet by the chosen one. */
@Component({
  selector: 'app-import-popover',
  imports: [IonButton, IonItem, IonRadio, IonRadioGroup, TitleIconComponent, TranslatePipe],
  templateUrl: './import-popover.component.html',
  styleUrl: './import-popover.component.scss',
})
export class ImportPopoverComponent implements OnInit {
  readonly backups = input.required<readonly BackupEntry[]>();
  /** False leaves the user on the page after an import. By default the app starts again with the collection. */
  readonly restarts = input(true);

  readonly dialog = new DialogRef<ImportOutcome>();

  private readonly alert = inject(BackupAlertService);
  private readonly backup = inject(BackupService);
  private readonly consent = inject(OwnerConsent);
  private readonly errorHandler = inject(SentryErrorHandler);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly zerlin = inject(ZerlinService);

  protected readonly cloud = inject(BackupCloud);
  /** `backups`, until iCloud sends others. */
  protected readonly listed = linkedSignal(() => this.backups());
  protected readonly shown = computed(() =>
    this.listed().length > mostShown ? newestFirst(this.listed()).slice(0, mostShown) : this.listed(),
  );
  /** A single backup is preselected. */
  protected readonly backupChoosed = linkedSignal(() => {
    const [first, ...others] = this.listed();
    return others.length ? undefined : first?.id;
  });

  private hasFailed = false;

  constructor() {
    inject(CloudStore)
      .$changed.pipe(
        switchMap(() => this.backup.getBackupsId()),
        retry(), // at the next change
        takeUntilDestroyed(),
      )
      .subscribe((backups) => this.listed.set(backups));
  }

  ngOnInit(): void {
    this.eventLogger.logEvent('backup_import_modal_display');
  }

  protected readonly importWallet = singleFlight(async () => {
    const chosen = this.listed().find(({ id }) => id === this.backupChoosed());
    if (!chosen) return;
    this.eventLogger.logEvent('backup_import_modal_start_import_backup');
    try {
      if (!(await this.consent.isOwnersTap('Import.importYourWallet'))) return;
      if (!(await this.backup.alertIfImportBackupNotSafe(this.session.$changesHands()))) return;
      await this.loader.during(async () => {
        if (!(await this.dialog.during(() => this.replaceWallet(chosen)))) return this.reportDamaged(chosen);
        if (!this.restarts()) return this.dialog.close('imported');
        await this.navigation.navigateRoot(collectionUrl);
        window.location.reload();
      });
    } catch (error) {
      this.hasFailed = true;
      this.alert.tell('Backup.importBackup.onError', error);
    }
  });

  protected dismissPopover(): Promise<void> {
    return this.dialog.close(this.hasFailed ? 'failed' : undefined);
  }

  protected dateOf({ date }: BackupEntry): string {
    if (isNaN(date.getTime())) return ''; // a foreign file has no date in its name
    const language = this.translate.getCurrentLang() ?? 'en-US';
    return new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeStyle: 'short' }).format(date);
  }

  /** Resolves with false if the backup is damaged. */
  private async replaceWallet(chosen: BackupEntry): Promise<boolean> {
    const mnemonic = await this.backup.open(chosen);
    if (!mnemonic) return false;
    await firstValueFrom(this.zerlin.switchWallet(mnemonic));
    this.eventLogger.logEvent('backup_import_modal_switchWallet_success');
    // Record the new wallet's backup status first. If the cloud is silent, the backup that was just opened counts.
    await withTimeout(5000, this.backup.checkBackup()).catch(() =>
      firstValueFrom(this.backup.setBackup(Date.now(), true, this.cloud.type)),
    );
    return true;
  }

  private async reportDamaged({ id }: BackupEntry): Promise<void> {
    const event = 'backup_import_modal_invalid_mnemonic';
    this.eventLogger.logEvent(event);
    void this.errorHandler.sentry.then(({ captureMessage }) =>
      captureMessage(event, { tags: { invalidMnemonic: id } }),
    );
    await this.dialog.close('failed');
    this.alert.tell(this.translate.instant('Backup.corruptedBackup', { email: environment.zerlinContact }) as string);
  }
}
