import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { map } from 'rxjs';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { BackupAlertService } from '../backup-alert.service';
import { BackupService } from '../backup.service';
import { ImportPopoverComponent } from '../restore-cloud/import-popover.component';

/** The ways to bring a wallet back: out of the cloud, or by its words. */
@Component({
  selector: 'app-home-import',
  imports: [BackHeaderComponent, IonButton, IonContent, TranslatePipe],
  templateUrl: './home-import.page.html',
  styleUrl: './home-import.page.scss',
})
export class HomeImportPage {
  private readonly alert = inject(BackupAlertService);
  private readonly backup = inject(BackupService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly popovers = inject(PopoverController);

  protected readonly isIos = inject(WhatPlatformService).isIOS();
  protected readonly $googleBackup = toSignal(
    inject(FeatureFlipService)
      .$isFeatureFlip('googleBackup')
      .pipe(map((isOn) => isOn && !this.isIos)),
  );

  protected async openImportWallet(): Promise<void> {
    this.loader.showLoader();
    try {
      const backups = await this.backup.getBackupsId();
      if (!backups.length) await this.backup.logout(); // the next try asks for the account, which may be another
      this.loader.dismiss();
      const popover = await this.popovers.create({
        component: ImportPopoverComponent,
        componentProps: { backups },
        cssClass: 'backup-popover',
        translucent: true,
      });
      await popover.present();
    } catch (error) {
      this.alert.tell('Backup.importBackup.onError', error);
    }
  }

  protected async manualImport(): Promise<void> {
    try {
      if (await this.backup.alertIfImportBackupNotSafe()) await this.navigation.navigateForward('/backup-import');
    } catch (error) {
      this.alert.tell('Backup.importBackup.onError', error);
    }
  }
}
