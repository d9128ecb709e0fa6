import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { DialogRef, LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { singleFlight } from '../../../core/helpers/single-flight';
import { BrowserService } from '../../../core/platform/browser.service';
import { messageOfFailure } from '../../../core/platform/failures';
import { OwnerConsent } from '../../unlock/owner-consent';
import { GenericCustodialService } from '../generic-custodial.service';

/** Asks whether to share the recovery phrase with the custodial wallet of a certificate's brand. */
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
  /** The certificate's network, on which the brand's identity is read. */
  readonly network = input.required<Network>();

  readonly dialog = new DialogRef();

  private readonly browser = inject(BrowserService);
  private readonly brandWallets = inject(GenericCustodialService);
  private readonly consent = inject(OwnerConsent);
  private readonly loader = inject(LoaderService);
  private readonly toaster = inject(ToasterService);

  protected readonly brandName = computed(() => this.certificate().issuer?.identity.data?.name || 'unknown brand');

  protected readonly onConfirm = singleFlight(async () => {
    if (!(await this.consent.isOwnersTap('ExportMnemonics.fromWallet.title'))) return;
    try {
      const { address } = this.certificate().issuer!.identity;
      const generate = () => this.brandWallets.generateLinkToCustodialWalletLandingPage(address, this.network());
      const page = await this.dialog.during(() => this.loader.during(generate, { fromBlockchain: true }));
      await this.browser.openBrowser(page);
      await this.dialog.close();
    } catch (error) {
      console.error('The wallet was not handed over', error);
      this.toaster.toastMessage(messageOfFailure(error));
    }
  });

  protected onCancel(): Promise<void> {
    return this.dialog.close();
  }
}
