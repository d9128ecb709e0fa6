import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { readableMessage } from './readable-message';
import { siteLine, siteLogo } from './site';

/** Shows a message that a site wants signed, and asks for consent. */
@Component({
  selector: 'app-wallet-sign-message-modal',
  imports: [ModalHeaderComponent, TranslatePipe],
  template: `
    <div class="modal-wallet-connect">
      <app-modal-header [config]="headerConfig()" />
      <div class="modal-body">
        <h3>{{ 'WalletConnect.signMessage.message' | translate }}</h3>
        <p class="message">{{ text() }}</p>
      </div>
      <div class="modal-actions--column">
        <button type="button" color="primary" (click)="dialog.close(true)">
          {{ 'WalletConnect.signMessage.sign' | translate }}
        </button>
        <button type="button" (click)="dialog.close(false)">
          {{ 'WalletConnect.signMessage.refuse' | translate }}
        </button>
        <button
          type="button"
          class="modal-close"
          [attr.aria-label]="'ProductVerifiedDetails.close' | translate"
          (click)="dialog.close(false)"
        >
          X
        </button>
      </div>
    </div>
  `,
})
export class WalletSignMessageModalComponent {
  readonly logo = input('');
  readonly website = input('');
  readonly isVerified = input(false);
  /** As the site sent it: bytes as hex, or text. */
  readonly message = input('');
  /** A translation key. */
  readonly modalTitle = input('');

  readonly dialog = new DialogRef<boolean>();

  protected readonly text = computed(() => readableMessage(this.message()));
  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: siteLogo(this.logo()),
    title: this.modalTitle() || 'WalletConnect.signMessage.signMessage',
    subtitle: siteLine(this.website(), this.isVerified()),
  }));
}
