import { Component, inject } from '@angular/core';
import { ShownCertificate } from './shown-certificate';
import { ShownProduct } from './shown-product';
import { PassportSheets } from './sheets/passport-sheets.service';
import { TransferSheets } from './transfer/transfer-sheets.service';

/** The passport of a certificate in the redesigned look, over the services of the page. */
@Component({
  selector: 'app-certificate-passport',
  providers: [PassportSheets, TransferSheets, { provide: ShownProduct, useClass: ShownCertificate }],
  template: `
    <h1>{{ shown.summary()?.name }}</h1>
    <button type="button" (click)="transfers.openTransferProofModal('proof')">Proof</button>
    <button type="button" (click)="transfers.openTransferChoiceModal()">Transfer</button>
    <button type="button" (click)="sheets.openHistoryModal()">History</button>
    <button type="button" (click)="sheets.openTransparencyModal()">Transparency</button>
    <button type="button" (click)="sheets.openBrandAuthenticityModal()">Protocol certification</button>
    <button type="button" (click)="sheets.openBrandModal()">About</button>
  `,
})
export class CertificatePassportComponent {
  protected readonly sheets = inject(PassportSheets);
  protected readonly shown = inject(ShownProduct);
  protected readonly transfers = inject(TransferSheets);
}
