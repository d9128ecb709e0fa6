import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { ViewWillEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { EMPTY, catchError, first, map } from 'rxjs';
import { UserService } from '../../../core/account/user.service';
import { showsWords } from '../../../core/platform/app-urls';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';

/** Explains why the recovery phrase should be written down, before it is shown. */
@Component({
  selector: 'app-backup-viewer',
  imports: [BackHeaderComponent, IonContent, TranslatePipe],
  templateUrl: './backup-viewer.page.html',
  styleUrl: './backup-viewer.page.scss',
})
export class BackupViewerPage implements ViewWillEnter {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly navigation = inject(NavController);

  /** An imported phrase may have more than twelve words. */
  protected readonly count = toSignal(
    inject(UserService)
      .getMnemonic()
      .pipe(
        first(),
        map((mnemonic) => mnemonic?.split(' ').length ?? 12),
        catchError(() => EMPTY), // the next page shows the error
      ),
    { initialValue: 12 },
  );

  ionViewWillEnter(): void {
    this.eventLogger.logScreen('backup-viewer');
  }

  protected onClickSeeWords(): void {
    void this.navigation.navigateForward('/backup-words', { info: showsWords });
  }
}
