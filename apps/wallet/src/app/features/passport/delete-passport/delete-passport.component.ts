import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import {
  DialogRef,
  LoaderService,
  ToasterService,
  untilConfirmed,
} from '@zerlinprivate/wallet-shared-components/frame';
import { ZerlinService } from '../../../core/account/zerlin.service';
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
  readonly certificateId = input.required<ZerlinTokenId>();
  /** The certificate's network: ids are unique only within one. */
  readonly network = input.required<Network>();

  /** Answers true once the certificate is destroyed. */
  readonly dialog = new DialogRef<boolean>();

  private readonly loader = inject(LoaderService);
  private readonly toaster = inject(ToasterService);
  private readonly zerlin = inject(ZerlinService);

  protected readonly onConfirm = singleFlight(async () => {
    try {
      await this.loader.during(() => untilConfirmed(this.destroy()), { fromBlockchain: true });
      await this.dialog.close(true);
    } catch (error) {
      console.error('The certificate was not destroyed', error);
      this.toaster.toastMessage('Error.GenericMessage');
      await this.dialog.close();
    }
  });

  protected onCancel(): Promise<void> {
    return this.dialog.close();
  }

  private async destroy(): Promise<void> {
    const { methods } = await this.zerlin.waitForWallet(this.network());
    await methods.destroyCertificate(this.certificateId());
  }
}
