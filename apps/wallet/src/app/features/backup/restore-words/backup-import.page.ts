import { Component, computed, inject, signal, viewChild, type OnDestroy } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { wordlist } from '@scure/bip39/wordlists/english';
import { BackConfirmComponent } from '@zerlinprivate/wallet-shared-components/backup';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { pricetagOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { isValidPhrase } from '../../../core/account/word-list';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { collectionUrl } from '../../../core/platform/app-urls';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { Dialogs } from '../../../core/ui/dialogs';
import { BehindPinComponent } from '../../unlock/behind-pin.component';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { BackupAlertService } from '../backup-alert.service';
import { BackupService } from '../backup.service';
import { ChosenWordsComponent } from '../chosen-words/chosen-words.component';

/** How many words a recovery phrase may have. Nearly all have twelve. */
const lengths = [12, 15, 18, 21, 24];

/** Takes a recovery phrase word by word, and replaces the wallet by it. */
@Component({
  selector: 'app-backup-import',
  imports: [
    BackHeaderComponent,
    BehindPinComponent,
    ChosenWordsComponent,
    IonButton,
    IonContent,
    IonSearchbar,
    TranslatePipe,
  ],
  templateUrl: './backup-import.page.html',
  styleUrl: './backup-import.page.scss',
})
export class BackupImportPage implements ViewWillEnter, OnDestroy {
  private readonly alert = inject(BackupAlertService);
  private readonly backup = inject(BackupService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly dialogs = inject(Dialogs);
  private readonly guard = inject(IsAuthGuard);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly zerlin = inject(ZerlinService);

  protected readonly seed = signal<readonly string[]>([]);
  protected readonly query = signal('');
  protected readonly wordsList = computed(() => getList(this.query()));
  protected readonly validMnemonic = computed(() => isValidPhrase(this.seed().join(' ')));
  protected readonly isFull = computed(() => this.seed().length === lengths.at(-1));
  protected readonly missing = computed(
    () => lengths.find((length) => length >= this.seed().length)! - this.seed().length,
  );

  private readonly searchbar = viewChild.required(IonSearchbar);

  constructor() {
    addIcons({ pricetagOutline });
  }

  ionViewWillEnter(): void {
    this.eventLogger.logScreen('backup-import');
  }

  ngOnDestroy(): void {
    this.seed.set([]);
  }

  protected itemSelected(word: string): void {
    this.seed.update((words) => [...words, word]);
    this.query.set('');
    void this.searchbar().setFocus();
  }

  protected delete(): void {
    this.seed.update((words) => words.slice(0, -1));
  }

  protected readonly onClickConfirmSort = singleFlight(async () => {
    const answer = await this.dialogs.modal(BackConfirmComponent, { cssClass: 'auto-height' });
    if (answer === 'confirm') await this.reinitiliazeWallet();
  });

  private async reinitiliazeWallet(): Promise<void> {
    try {
      if (!(await this.backup.alertIfImportBackupNotSafe()) || !(await this.guard.isAuth())) return;
      // A keystore can take seconds, in which the user must not go on in the old wallet.
      await this.loader.during(() => firstValueFrom(this.zerlin.switchWallet(this.seed().join(' '))));
    } catch (error) {
      this.alert.tell('Backup.importBackup.onError', error);
      return;
    }
    this.eventLogger.logEvent('backup-import_switchWallet_success');
    await firstValueFrom(this.backup.setBackup(Date.now(), true, 'manual'));
    await this.navigation.navigateRoot(collectionUrl);
  }
}

/** The words that begin with what was typed. */
function getList(query: string): readonly string[] {
  const start = query.toLowerCase();
  return start ? wordlist.filter((word) => word.startsWith(start)) : [];
}
