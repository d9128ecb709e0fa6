import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';

/** Asks before another wallet takes the place of this one. Closes with "confirm" by its button alone. */
@Component({
  selector: 'app-back-confirm',
  imports: [IonButton, TranslatePipe],
  template: `
    <div class="inner-content">
      <h2>{{ 'Backup.confirmImportHeader' | translate }}</h2>
      <p>{{ 'Backup.confirmLost' | translate }}</p>
      <ion-button expand="block" color="pink" (click)="modals.dismiss('confirm')">
        {{ 'Backup.confirmImport' | translate }}
      </ion-button>
    </div>
  `,
  styleUrl: './dialog.scss',
})
export class BackConfirmComponent {
  protected readonly modals = inject(ModalController);
}
