import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { ZerlinService } from '../../../core/account/zerlin.service';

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
  /** The certificate's: the same id may be another certificate elsewhere. */
  readonly network = input.required<Network>();

  private readonly loader = inject(LoaderService);
  private readonly modals = inject(ModalController);
  private readonly zerlin = inject(ZerlinService);

  protected async onConfirm(): Promise<void> {
    this.loader.showLoaderWithBlockchain();
    try {
      const { methods } = await this.zerlin.getWalletInstance(this.network());
      await methods.destroyCertificate(this.certificateId());
    } catch (error) {
      console.error('The certificate was not destroyed', error);
    } finally {
      this.loader.dismiss();
    }
    await this.onCancel();
  }

  protected async onCancel(): Promise<void> {
    await this.modals.dismiss();
  }
}
