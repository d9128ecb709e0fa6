import { Component, inject, signal, type OnDestroy } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { BackConfirmComponent } from '@zerlinprivate/wallet-shared-components/backup';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom, type Observable } from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { collectionUrl } from '../../../core/platform/app-urls';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { Dialogs } from '../../../core/ui/dialogs';
import { BehindPinComponent } from '../../unlock/behind-pin.component';
import { EnterWordsComponent } from '../../unlock/enter-words/enter-words.component';
import { OwnerConsent } from '../../unlock/owner-consent';
import { BackupAlertService } from '../backup-alert.service';
import { BackupService } from '../backup.service';

/** Takes a recovery phrase word by word, and replaces the wallet by it. */
@Component({
  selector: 'app-backup-import',
  imports: [BackHeaderComponent, BehindPinComponent, EnterWordsComponent, IonButton, IonContent, TranslatePipe],
  templateUrl: './backup-import.page.html',
  styleUrl: './backup-import.page.scss',
})
export class BackupImportPage implements ViewWillEnter, OnDestroy {
  private readonly alert = inject(BackupAlertService);
  private readonly backup = inject(BackupService);
  private readonly consent = inject(OwnerConsent);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly dialogs = inject(Dialogs);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly zerlin = inject(ZerlinService);

  protected readonly phrase = signal<string | undefined>(undefined);

  ionViewWillEnter(): void {
    this.eventLogger.logScreen('backup-import');
  }

  ngOnDestroy(): void {
    this.phrase.set(undefined);
  }

  protected readonly onClickConfirmSort = singleFlight(async () => {
    try {
      const purpose = 'Import.importYourWallet';
      if (!(await this.consent.ask((closeOn) => this.confirmImport(closeOn), { purpose }))) return;
      // A keystore can take seconds, in which the user must not go on in the old wallet.
      await this.loader.during(() => firstValueFrom(this.zerlin.switchWallet(this.phrase()!)));
    } catch (error) {
      this.alert.tell('Backup.importBackup.onError', error);
      return;
    }
    this.eventLogger.logEvent('backup-import_switchWallet_success');
    await firstValueFrom(this.backup.setBackup(Date.now(), true, 'manual'));
    await this.navigation.navigateRoot(collectionUrl);
  });

  private async confirmImport(closeOn: Observable<unknown>): Promise<boolean> {
    const answer = await this.dialogs.modal(BackConfirmComponent, { cssClass: 'auto-height', closeOn });
    return answer === 'confirm' && this.backup.alertIfImportBackupNotSafe(closeOn);
  }
}
