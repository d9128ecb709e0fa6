import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { IconComponent, type IconConfig } from '../../../core/ui/kit/icon.component';
import { showHidden, textOfBytes } from './readable-text';
import { RefusalCrossComponent } from './refusal-cross.component';
import { siteLine, siteLogo } from './site';
import { typedDataRows } from './typed-data-rows';

/** Shows a message that a site wants signed, and asks for consent. */
@Component({
  selector: 'app-wallet-sign-message-modal',
  imports: [IconComponent, ModalHeaderComponent, RefusalCrossComponent, TranslatePipe],
  templateUrl: './wallet-sign-message-modal.component.html',
  styleUrl: './wallet-sign-message-modal.component.scss',
})
export class WalletSignMessageModalComponent {
  readonly logo = input('');
  readonly website = input('');
  readonly isVerified = input(false);
  /** As the site sent it: bytes as hex, or text. */
  readonly message = input('');
  /** Whether the message is the JSON text of EIP-712 data. */
  readonly isTypedData = input(false);
  /** Whether the bytes are signed as they are: they can be the hash of anything, a payment too. */
  readonly isDigest = input(false);
  /** A translation key. */
  readonly modalTitle = input('');

  readonly dialog = new DialogRef<boolean>();

  protected readonly chevron: IconConfig = { name: 'icon-chevron-left', backgroundColor: 'transparent', fontSize: 16 };
  protected readonly warning: IconConfig = { name: 'icon-warning-light', backgroundColor: 'transparent', fontSize: 24 };
  protected readonly rows = computed(() => (this.isTypedData() ? typedDataRows(this.message()) : undefined));
  protected readonly text = computed(() => showHidden(textOfBytes(this.message())));
  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: siteLogo(this.logo()),
    title: this.modalTitle() || 'WalletConnect.signMessage.signMessage',
    subtitle: siteLine(this.website(), this.isVerified()),
  }));
}
