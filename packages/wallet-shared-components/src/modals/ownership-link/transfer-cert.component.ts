import { Component, inject, input, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { CertificateLink, CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { Observable } from 'rxjs';
import { DialogRef } from '../../common/dialog-ref';
import { Events } from '../../services/events.service';
import type { LogScreen } from '../log-screen';
import { LinkSheetComponent } from './link-sheet.component';
import type { ShareLink } from './share-link';

/** Shows a link by which somebody else can claim the certificate. Closes once a certificate has left the wallet. */
@Component({
  selector: 'app-transfer-cert',
  imports: [LinkSheetComponent],
  template: `
    <lib-link-sheet
      heading="TransferCertificate.transferCert"
      shareLabel="TransferCertificate.sendToNewOwner"
      [certificate]="certificate()"
      [createLink]="createLink"
      (share)="share($event)"
    />
  `,
})
export class TransferCertComponent implements OnInit {
  readonly certificateId = input.required<ZerlinTokenId>();
  readonly certificate = input.required<CertificateSummary>();
  readonly logScreen = input.required<LogScreen>();
  readonly shareLink = input.required<ShareLink>();
  readonly createCertificateRequestOwnershipLink =
    input.required<(certificateId: ZerlinTokenId) => Promise<CertificateLink>>();

  readonly dialog = new DialogRef();

  protected readonly createLink = () => this.createCertificateRequestOwnershipLink()(this.certificateId());

  constructor() {
    const events = inject(Events);
    new Observable((subscriber) => events.subscribe('TransferFrom', subscriber))
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.dialog.close());
  }

  ngOnInit(): void {
    this.logScreen()('transfer-cert', { certificateId: this.certificateId() });
  }

  protected share(link: string): void {
    this.logScreen()('transfer-cert-share', { certificateId: this.certificateId() });
    this.shareLink()('Share.subjectTransfer', 'Share.messageTransfer', link);
  }
}
