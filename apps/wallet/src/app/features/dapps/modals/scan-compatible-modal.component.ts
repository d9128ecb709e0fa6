import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';

/** Tells that the scanner also reads the codes of WalletConnect. */
@Component({
  selector: 'app-scan-compatible-modal',
  imports: [ModalHeaderComponent, TranslatePipe],
  template: `
    <div class="modal-wallet-connect">
      <app-modal-header [config]="headerConfig" />
      <div class="modal-body">
        <p>{{ 'WalletConnect.compatible.zerlinCompatible' | translate }}</p>
      </div>
      <div class="modal-actions--column">
        <button type="button" color="primary" (click)="dialog.close(true)">
          {{ 'WalletConnect.compatible.igetit' | translate }}
        </button>
      </div>
    </div>
  `,
})
export class ScanCompatibleModalComponent {
  readonly dialog = new DialogRef<boolean>();

  protected readonly headerConfig: ModalHeaderConfig = {
    logo: './assets/imgs/wallet-connect.svg',
    title: 'WalletConnect.compatible.scanCompatible',
    subtitle: { label: 'WalletConnect.compatible.label', verified: true },
  };

  constructor() {
    inject(EventLoggerService).logScreen('walletConnectExplanationModal');
  }
}
