import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { siteLine } from './site';

/** Tells that a site is connected, and sends the user back to it. */
@Component({
  selector: 'app-wallet-connected-modal',
  imports: [ModalHeaderComponent, TranslatePipe],
  template: `
    <div class="modal-wallet-connect">
      <app-modal-header [config]="headerConfig()" />
      <div class="modal-body"></div>
      <div class="modal-actions--column">
        <button type="button" class="back-key" (click)="dialog.close(true)">
          {{ 'WalletConnect.connected.done' | translate }}
        </button>
      </div>
    </div>
  `,
})
export class WalletConnectedModalComponent {
  readonly website = input('');

  readonly dialog = new DialogRef<boolean>();

  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: './assets/imgs/green-checkmark.svg',
    title: 'WalletConnect.connected.isConnected',
    subtitle: siteLine(this.website()),
    description: 'WalletConnect.connected.description',
  }));
}
