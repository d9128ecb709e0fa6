import { Component, input, type OnInit } from '@angular/core';
import type { CertificateLink, CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import type { LogScreen } from '../log-screen';
import { LinkSheetComponent } from './link-sheet.component';
import type { ShareLink } from './share-link';

/** Shows a link that proves who owns the certificate. */
@Component({
  selector: 'app-product-info-cert',
  imports: [LinkSheetComponent],
  template: `
    <lib-link-sheet
      heading="CertificateInfos.proofOfOwnership"
      shareLabel="CertificateInfos.shareCertificate"
      hasSerialNumber
      [certificate]="certificate()"
      [createLink]="createLink"
      (share)="share($event)"
    />
  `,
})
export class ProductInfoCertComponent implements OnInit {
  readonly certificateId = input.required<ZerlinTokenId>();
  readonly certificate = input.required<CertificateSummary>();
  readonly logScreen = input.required<LogScreen>();
  readonly shareLink = input.required<ShareLink>();
  readonly createCertificateProofLink = input.required<(certificateId: ZerlinTokenId) => Promise<CertificateLink>>();

  protected readonly createLink = () => this.createCertificateProofLink()(this.certificateId());

  ngOnInit(): void {
    this.logScreen()('product-info-cert', { certificateId: this.certificateId() });
  }

  protected share(link: string): void {
    this.logScreen()('product-info-cert-share', { certificateId: this.certificateId() });
    this.shareLink()('Share.subjectProof', 'Share.messageProof', link);
  }
}
