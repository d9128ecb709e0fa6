import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BrowserService } from '../../../core/platform/browser.service';
import { GenericCustodialService } from '../generic-custodial.service';

/** Asks whether a certificate's brand, which keeps wallets for its customers, is to have this one as well. */
@Component({
  selector: 'app-export-mnemonic',
  imports: [IonButton, TranslatePipe],
  template: `
    <div class="inner-content">
      <h2>{{ 'ExportMnemonics.fromWallet.title' | translate }}</h2>
      <p>{{ 'ExportMnemonics.fromWallet.description' | translate: { brand: brandName() } }}</p>
      <ion-button expand="block" color="danger" (click)="onConfirm()">
        {{ 'ExportMnemonics.fromWallet.confirm' | translate }}
      </ion-button>
      <ion-button expand="block" color="primary" (click)="onCancel()">
        {{ 'ExportMnemonics.fromWallet.cancel' | translate }}
      </ion-button>
    </div>
  `,
  styleUrl: './export-mnemonic.component.scss',
})
export class ExportMnemonicComponent {
  readonly certificate = input.required<CertificateSummary>();
  /** The certificate's, where its brand is known. */
  readonly network = input.required<Network>();

  private readonly browser = inject(BrowserService);
  private readonly brandWallets = inject(GenericCustodialService);
  private readonly loader = inject(LoaderService);
  private readonly modals = inject(ModalController);
  private readonly toaster = inject(ToasterService);

  protected readonly brandName = computed(() => this.certificate().issuer?.identity.data?.name || 'unknown brand');

  protected async onConfirm(): Promise<void> {
    this.loader.showLoaderWithBlockchain();
    try {
      const { address } = this.certificate().issuer!.identity;
      const page = await this.brandWallets.generateLinkToCustodialWalletLandingPage(address, this.network());
      this.loader.dismiss();
      await this.browser.openBrowser(page);
      await this.onCancel();
    } catch (error) {
      console.error('The wallet was not handed over', error);
      this.toaster.toastMessage('Error.GenericMessage');
    } finally {
      this.loader.dismiss();
    }
  }

  protected async onCancel(): Promise<void> {
    await this.modals.dismiss();
  }
}
