import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { ModalListWithIconComponent, type ModalListItem } from './modal-list-with-icon.component';
import { RefusalCrossComponent } from './refusal-cross.component';
import { siteLine } from './site';

/** Asks whether a site may connect to the wallet. */
@Component({
  selector: 'app-connect-to-website-modal',
  imports: [ModalHeaderComponent, ModalListWithIconComponent, RefusalCrossComponent, TranslatePipe],
  template: `
    <div class="modal-wallet-connect">
      <app-modal-header [config]="headerConfig()" />
      <div class="modal-body"><app-modal-list-with-icon [data]="dataList" /></div>
      <div class="modal-actions--column">
        <button type="button" color="primary" (click)="dialog.close(true)">
          {{ 'WalletConnect.connect.connect' | translate }}
        </button>
        <button type="button" (click)="dialog.close(false)">{{ 'WalletConnect.connect.cancel' | translate }}</button>
        <app-refusal-cross (click)="dialog.close(false)" />
      </div>
    </div>
  `,
})
export class ConnectToWebsiteModalComponent {
  readonly website = input('');

  readonly dialog = new DialogRef<boolean>();

  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    title: 'WalletConnect.connect.title',
    subtitle: siteLine(this.website()),
  }));

  protected readonly dataList: ModalListItem[] = [
    { icon: './assets/imgs/court-icon.svg', label: 'WalletConnect.connect.list.0' },
    { icon: './assets/imgs/check-icon.svg', label: 'WalletConnect.connect.list.1' },
    { icon: './assets/imgs/close-icon.svg', label: 'WalletConnect.connect.list.2' },
  ];
}
