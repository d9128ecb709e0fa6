import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { CheckIconComponent } from '../common/check-icon.component';
import { DialogRef } from '../common/dialog-ref';

/** Says that the wallet now has a backup in the cloud. */
@Component({
  selector: 'app-backup-popover',
  imports: [CheckIconComponent, IonButton, TranslatePipe],
  template: `
    <div class="inner-content">
      <h2>{{ backupType() | translate }}</h2>
      <app-check-icon [isEnable]="true" />
      <p>{{ 'Backup.backupSuccessfull' | translate }}</p>
      <p>{{ advice() | translate }} {{ 'Backup.wordsStillNeeded' | translate }}</p>
      <ion-button color="primary" (click)="dialog.close()">{{ 'Backup.ok' | translate }}</ion-button>
    </div>
  `,
  styleUrl: './dialog.scss',
  styles: `
    app-check-icon {
      width: 20vw;
      max-width: 120px;
      height: auto;
      margin: 0 auto;
    }

    ion-button {
      width: 80%;
    }
  `,
})
export class BackupPopoverComponent {
  /** The translation key of the heading. */
  readonly backupType = input('');
  /** The translation key of the advice to write the phrase down too. It names the cloud that holds the backup. */
  readonly advice = input('Backup.proceedManual');

  readonly dialog = new DialogRef();
}
