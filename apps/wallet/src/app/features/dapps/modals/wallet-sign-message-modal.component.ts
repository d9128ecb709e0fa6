import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { IconComponent, type IconConfig } from '../../../core/ui/kit/icon.component';
import { openedContent } from './opened-content';
import { isUnreadableHash, showHidden, textOfBytes } from './readable-text';
import { RefusalCrossComponent } from './refusal-cross.component';
import { RequestNoticeComponent } from './request-notice.component';
import { RequestTextComponent } from './request-text.component';
import { siteLine, siteLogo } from './site';
import { isForContract, typedDataRows } from './typed-data-rows';

/** Shows a message that a site wants signed, and asks for consent. */
@Component({
  selector: 'app-wallet-sign-message-modal',
  imports: [
    IconComponent,
    ModalHeaderComponent,
    RefusalCrossComponent,
    RequestNoticeComponent,
    RequestTextComponent,
    TranslatePipe,
  ],
  templateUrl: './wallet-sign-message-modal.component.html',
  styleUrl: './wallet-sign-message-modal.component.scss',
})
export class WalletSignMessageModalComponent {
  readonly logo = input('');
  readonly website = input('');
  /** What the app calls itself. */
  readonly appName = input('');
  readonly isVerified = input(false);
  /** As the site sent it: bytes as hex, or text. */
  readonly message = input('');
  /** Whether the message is the JSON text of EIP-712 data. */
  readonly isTypedData = input(false);
  /**
   * Whether 32 bytes are signed as they are. They can be the hash of anything: of a payment, or of the permission for a
   * stranger's program to control the wallet for good.
   */
  readonly isDigest = input(false);
  /** Until when the signed message lets others act for the wallet, in ms. */
  readonly actsUntil = input<number>();
  /** A translation key. */
  readonly modalTitle = input('');

  readonly dialog = new DialogRef<boolean>();

  private readonly dateFormat = new Intl.DateTimeFormat(inject(TranslateService).getCurrentLang() ?? undefined, {
    dateStyle: 'medium',
    timeStyle: 'short',
  });
  protected readonly chevron: IconConfig = { name: 'icon-chevron-left', backgroundColor: 'transparent', fontSize: 16 };
  protected readonly rows = computed(() => (this.isTypedData() ? typedDataRows(this.message()) : undefined));
  protected readonly isForContract = computed(() => isForContract(this.rows() ?? []));
  protected readonly isUnreadable = computed(() => !this.isDigest() && isUnreadableHash(this.message()));
  protected readonly text = computed(() => showHidden(textOfBytes(this.message())));
  protected readonly actsUntilDate = computed(() => this.actsUntil() && this.dateFormat.format(this.actsUntil()));
  protected readonly opened = computed(() => openedContent(this.message()));
  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: siteLogo(this.logo()),
    title: this.modalTitle() || 'WalletConnect.signMessage.signMessage',
    subtitle: siteLine(this.website(), this.isVerified(), this.appName()),
  }));
}
