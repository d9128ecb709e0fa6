import { Component, inject, signal } from '@angular/core';
import type { ViewDidLeave, ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../../core/account/user.service';
import { showsWords } from '../../../core/platform/app-urls';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { BehindPinComponent } from '../../unlock/behind-pin.component';
import { BackupAlertService } from '../backup-alert.service';

/** Shows the recovery phrase, to be written down. */
@Component({
  selector: 'app-backup-viewer1',
  imports: [BackHeaderComponent, BehindPinComponent, IonButton, IonContent, TranslatePipe],
  templateUrl: './backup-viewer1.page.html',
  styleUrl: './backup-viewer1.page.scss',
})
export class BackupViewer1Page implements ViewWillEnter, ViewDidLeave {
  private readonly alert = inject(BackupAlertService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly navigation = inject(NavController);
  private readonly user = inject(UserService);

  protected readonly words = signal<readonly string[]>([]);

  async ionViewWillEnter(): Promise<void> {
    this.eventLogger.logScreen('backup-viewer#');
    try {
      const mnemonic = await firstValueFrom(this.user.getMnemonic());
      this.words.set(mnemonic?.split(' ') ?? []);
    } catch (error) {
      this.alert.tell('Backup.validateBackup.onError', error);
    }
  }

  /** Ionic keeps left pages in the DOM, so clear the phrase. */
  ionViewDidLeave(): void {
    this.words.set([]);
  }

  protected onClickSortWords(): void {
    void this.navigation.navigateForward('/backup-sort', { info: showsWords });
  }
}
