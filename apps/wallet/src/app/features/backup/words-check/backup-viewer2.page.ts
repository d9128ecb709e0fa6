import { Component, inject, signal } from '@angular/core';
import type { ViewDidLeave, ViewWillEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { BackCertComponent } from '@zerlinprivate/wallet-shared-components/backup';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { addressOfPhrase } from '../../../core/account/address-of-phrase';
import { UserService } from '../../../core/account/user.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { Dialogs } from '../../../core/ui/dialogs';
import { BehindPinComponent } from '../../unlock/behind-pin.component';
import { BackupAlertService } from '../backup-alert.service';
import { ChosenWordsComponent } from '../../unlock/enter-words/chosen-words.component';
import { shuffle } from './shuffle';

/** Checks that the user has written the recovery phrase down, by asking for its words in order. */
@Component({
  selector: 'app-backup-viewer2',
  imports: [BackHeaderComponent, BehindPinComponent, ChosenWordsComponent, IonContent, TranslatePipe],
  templateUrl: './backup-viewer2.page.html',
  styleUrl: './backup-viewer2.page.scss',
})
export class BackupViewer2Page implements ViewWillEnter, ViewDidLeave {
  private readonly alert = inject(BackupAlertService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly dialogs = inject(Dialogs);
  private readonly toaster = inject(ToasterService);
  private readonly user = inject(UserService);

  /** The words that are left to choose from. */
  protected readonly words = signal<readonly string[]>([]);
  protected readonly selectedWords = signal<readonly string[]>([]);
  private mnemonic = '';

  async ionViewWillEnter(): Promise<void> {
    this.eventLogger.logScreen('backup-viewer2');
    try {
      this.mnemonic = (await firstValueFrom(this.user.getMnemonic())) ?? '';
      this.words.set(this.mnemonic ? shuffle(this.mnemonic.split(' ')) : []);
      this.selectedWords.set([]);
    } catch (error) {
      this.alert.tell('Backup.validateBackup.onError', error);
    }
  }

  /** Ionic keeps left pages in the DOM, so clear the phrase. */
  ionViewDidLeave(): void {
    this.mnemonic = '';
    this.words.set([]);
    this.selectedWords.set([]);
  }

  protected addSelectedWords(word: string): void {
    if (!this.words().includes(word)) return; // a double tap on the same word
    this.selectedWords.update((words) => [...words, word]);
    this.words.update((words) => words.toSpliced(words.indexOf(word), 1));
    if (!this.words().length) this.checkMnemonic();
  }

  protected delete(): void {
    const last = this.selectedWords().at(-1);
    if (last === undefined) return;
    this.selectedWords.update((words) => words.slice(0, -1));
    this.words.update((words) => [...words, last]);
  }

  private checkMnemonic(): void {
    if (this.selectedWords().join(' ') === this.mnemonic) void this.showBackUpCertModal();
    else this.showErrorToaser();
  }

  private async showBackUpCertModal(): Promise<void> {
    const address = addressOfPhrase(this.mnemonic); // also known offline, when the wallet does not open
    void this.dialogs.modal(BackCertComponent, { cssClass: 'auto-height bottom half-round' });
    await firstValueFrom(this.user.setBackup(Date.now(), await address, true, 'manual'));
  }

  private showErrorToaser(): void {
    this.toaster.show({ message: 'Backup.notGoodMnemonic', color: 'danger', position: 'bottom' });
  }
}
