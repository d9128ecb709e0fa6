import { Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '../common/dialog-ref';

/** Asks before the wallet is replaced. Only its button answers "confirm". */
@Component({
  selector: 'app-back-confirm',
  imports: [IonButton, TranslatePipe],
  template: `
    <div class="inner-content">
      <h2>{{ 'Backup.confirmImportHeader' | translate }}</h2>
      <p>{{ 'Backup.confirmLost' | translate }}</p>
      <ion-button expand="block" color="pink" (click)="dialog.close('confirm')">
        {{ 'Backup.confirmImport' | translate }}
      </ion-button>
      <ion-button expand="block" fill="clear" color="dark" (click)="dialog.close()">
        {{ 'ZerlinAction.Cancel' | translate }}
      </ion-button>
    </div>
  `,
  styleUrl: './dialog.scss',
})
export class BackConfirmComponent {
  readonly dialog = new DialogRef<'confirm'>();
}
