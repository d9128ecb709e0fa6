import { Component, inject, input, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { CertificateLink, CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { Observable, filter } from 'rxjs';
import { DialogRef } from '../../common/dialog-ref';
import { Events } from '../../services/events.service';
import type { LogScreen } from '../log-screen';
import { LinkSheetComponent } from './link-sheet.component';
import type { ShareLink } from './share-link';

/** What the topic `TransferFrom` publishes. A host may leave out which certificate it is. */
interface TransferOut {
  network?: string;
  returnValues?: { _tokenId?: ZerlinTokenId };
}

/** Shows a link by which somebody else can claim the certificate. Closes once the certificate has left the wallet. */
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
  /** Of the certificate, whose id is unique on its own network only. */
  readonly network = input<string>();
  readonly certificate = input.required<CertificateSummary>();
  readonly logScreen = input.required<LogScreen>();
  readonly shareLink = input.required<ShareLink>();
  readonly createCertificateRequestOwnershipLink =
    input.required<(certificateId: ZerlinTokenId) => Promise<CertificateLink>>();

  readonly dialog = new DialogRef();

  protected readonly createLink = () => this.createCertificateRequestOwnershipLink()(this.certificateId());

  constructor() {
    const events = inject(Events);
    new Observable<TransferOut | undefined>((subscriber) => events.subscribe('TransferFrom', subscriber))
      .pipe(
        filter((transfer) => this.isOwn(transfer)),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.dialog.close());
  }

  ngOnInit(): void {
    this.logScreen()('transfer-cert', { certificateId: this.certificateId() });
  }

  protected share(link: string): void {
    this.logScreen()('transfer-cert-share', { certificateId: this.certificateId() });
    this.shareLink()('Share.subjectTransfer', 'Share.messageTransfer', link);
  }

  /** Whatever either side leaves out counts as equal. */
  private isOwn(transfer?: TransferOut): boolean {
    const [id, network] = [this.certificateId(), this.network()];
    const isSameNetwork = !network || (transfer?.network ?? network) === network;
    return isSameNetwork && String(transfer?.returnValues?._tokenId ?? id) === String(id);
  }
}
