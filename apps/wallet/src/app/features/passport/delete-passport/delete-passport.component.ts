import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { singleFlight } from '../../../core/helpers/single-flight';

/** Asks whether a certificate is to be destroyed for good. */
@Component({
  imports: [IonButton, TranslatePipe],
  template: `
    <div class="inner-content">
      <h2>{{ 'DeletePassport.title' | translate }}</h2>
      <p>{{ 'DeletePassport.description' | translate }}</p>
      <div class="buttons">
        <ion-button color="danger" (click)="onConfirm()">{{ 'DeletePassport.confirm' | translate }}</ion-button>
        <ion-button color="primary" (click)="onCancel()">{{ 'DeletePassport.cancel' | translate }}</ion-button>
      </div>
    </div>
  `,
  styleUrl: './delete-passport.component.scss',
})
export class DeletePassportComponent {
  /** Resolves with whether the certificate is destroyed, and tells the user if not. */
  readonly destroy = input.required<() => Promise<boolean>>();

  /** Answers what `destroy` does. */
  readonly dialog = new DialogRef<boolean>();

  protected readonly onConfirm = singleFlight(async () => this.dialog.close(await this.dialog.during(this.destroy())));

  protected onCancel(): Promise<void> {
    return this.dialog.close();
  }
}
