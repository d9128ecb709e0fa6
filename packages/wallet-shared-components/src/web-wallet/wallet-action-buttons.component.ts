import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { CustomizableButtonComponent } from '../common/customizable-button.component';
import { LoadingSpinnerComponent } from '../common/loading-spinner.component';
import { WebWalletService } from './web-wallet.service';

/** The buttons of a web page that shows one certificate. Its `WebWalletService` does what they say. */
@Component({
  selector: 'lib-wallet-action-buttons',
  imports: [CustomizableButtonComponent, LoadingSpinnerComponent, TranslatePipe],
  template: `
    @let certificate = certificateSummary();
    <div class="buttons" [inert]="!certificate">
      <lib-customizable-button
        [label]="'walletActionButtons.BlockchainAuthenticity' | translate"
        (onClick)="service.openAuthenticityModal()"
      />
      <lib-customizable-button
        [label]="'walletActionButtons.WatchHistory' | translate"
        (onClick)="service.openHistoryModal()"
      />
      <lib-customizable-button
        [label]="'walletActionButtons.MyPassport' | translate"
        (onClick)="service.openMyPassport()"
      />
      <lib-customizable-button
        [label]="'walletActionButtons.SharePassport' | translate"
        (onClick)="service.openSharePassportModal()"
      />
      <lib-customizable-button
        [label]="'walletActionButtons.TransferPassport' | translate"
        (onClick)="service.openTransferPassportModal()"
      />
      @if (service.certSummary?.isRequestable) {
        <lib-customizable-button
          [label]="'walletActionButtons.requestCertificateOwnership' | translate"
          (onClick)="service.requestOwnership()"
        />
      }
      @if (certificate?.content?.data?.['transparencyItems']) {
        <lib-customizable-button
          [label]="'walletActionButtons.transparency' | translate"
          (onClick)="service.openTransparencyItemsModal()"
        />
      }
    </div>
    @if (!certificate) {
      <lib-loading-spinner
        loading
        background="rgb(255 255 255 / 90%)"
        role="progressbar"
        [attr.aria-label]="'Loader.loading' | translate"
      />
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }

    .buttons {
      display: grid;
      gap: 8px;
    }
  `,
})
export class WalletActionButtonsComponent {
  readonly certificateSummary = input<CertificateSummary>();
  /** Not read: the service has its own. Hosts bind it. */
  readonly wallet = input<ZerlinWallet>();

  protected readonly service = inject(WebWalletService);
}
