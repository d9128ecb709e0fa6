import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CustomizableButtonComponent } from '../../common/customizable-button.component';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { DialogRef } from '../../common/dialog-ref';
import { ModalHeaderComponent } from '../modal-header.component';

/** Tells a visitor that an action needs the owner's wallet, and offers two ways to it. */
@Component({
  selector: 'lib-unavailable-action-modal',
  imports: [CustomizableButtonComponent, CustomizableModalWrapperComponent, ModalHeaderComponent, TranslatePipe],
  template: `
    <lib-customizable-modal-wrapper ownWords>
      <lib-modal-header [heading]="'UnavailableActionModal.title' | translate" />
      <p>{{ 'UnavailableActionModal.description1' | translate }}</p>
      <p>{{ 'UnavailableActionModal.description2' | translate }}</p>
      <lib-customizable-button
        [label]="'UnavailableActionModal.linkMyWallet' | translate"
        [displayBlock]="false"
        (onClick)="connectWallet()"
      />
      <div class="or">{{ 'UnavailableActionModal.or' | translate }}</div>
      <lib-customizable-button
        [label]="'UnavailableActionModal.goToMyWallet' | translate"
        [displayBlock]="false"
        (onClick)="goToWallet()"
      />
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './notice.scss',
})
export class UnavailableActionModalComponent {
  readonly connectToWalletClicked = input<() => unknown>();
  readonly goToWalletClicked = input<() => unknown>();

  readonly dialog = new DialogRef();

  protected connectWallet(): Promise<void> {
    this.connectToWalletClicked()?.();
    return this.dialog.close();
  }

  protected goToWallet(): Promise<void> {
    this.goToWalletClicked()?.();
    return this.dialog.close();
  }
}
