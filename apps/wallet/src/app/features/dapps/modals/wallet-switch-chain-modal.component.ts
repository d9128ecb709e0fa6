import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { getChainName } from '../signing/chain-utils';
import { siteLine } from './site';

/** Asks whether the wallet may change to the chain that a site needs. */
@Component({
  selector: 'app-wallet-switch-chain-modal',
  imports: [ModalHeaderComponent, TranslatePipe],
  template: `
    <div class="modal-wallet-connect">
      <app-modal-header [config]="headerConfig()" [columnDisplay]="false" />
      <div class="modal-body">
        <p>{{ 'WalletConnect.switchNetwork.message' | translate: { chainName: chainName() } }}</p>
      </div>
      <div class="modal-actions--row">
        <button type="button" class="back-key" (click)="dialog.close(false)">
          {{ 'WalletConnect.switchNetwork.cancel' | translate }}
        </button>
        <button type="button" color="primary" (click)="dialog.close(true)">
          {{ 'WalletConnect.switchNetwork.switchChain' | translate }}
        </button>
      </div>
    </div>
  `,
})
export class WalletSwitchChainModalComponent {
  readonly website = input('');
  readonly chainId = input.required<number>();

  readonly dialog = new DialogRef<boolean>();

  private readonly translate = inject(TranslateService);
  protected readonly chainName = computed(() => getChainName(this.chainId()));
  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    title: this.translate.instant('WalletConnect.switchNetwork.title', { chainName: this.chainName() }) as string,
    subtitle: siteLine(this.website()),
  }));
}
