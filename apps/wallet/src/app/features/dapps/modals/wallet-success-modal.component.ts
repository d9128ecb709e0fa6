import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { siteLine } from './site';

/** Tells that a request of a site was carried out. */
@Component({
  selector: 'app-wallet-success-modal',
  imports: [ModalHeaderComponent, TranslatePipe],
  template: `
    <div class="modal-wallet-connect">
      <app-modal-header [config]="headerConfig()" [columnDisplay]="false" />
      <div class="modal-body"></div>
      <div class="modal-actions--column">
        <button type="button" class="back-key" (click)="dialog.close(true)">
          {{ 'WalletConnect.error.done' | translate }}
        </button>
      </div>
    </div>
  `,
})
export class WalletSuccessModalComponent {
  readonly website = input('');
  readonly customTitle = input('');
  readonly customMsg = input('');

  readonly dialog = new DialogRef<boolean>();

  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: './assets/imgs/green-checkmark.svg',
    title: this.customTitle() || 'WalletConnect.success.title',
    subtitle: siteLine(this.website()),
    description: this.customMsg() || 'WalletConnect.success.description',
  }));
}
