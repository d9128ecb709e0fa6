import { Component, computed, inject, input } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { CertificateLink } from '@zerlin/zerlinjs';
import type { GivenLinkType } from '@zerlinprivate/wallet-shared-components/given-links';
import { LinkCodeComponent } from '@zerlinprivate/wallet-shared-components/modals';
import { blackButton } from '../../../../core/ui/kit/black-button';
import { ButtonComponent } from '../../../../core/ui/kit/button.component';
import { SheetComponent, type SheetHeader } from '../../../../core/ui/kit/sheet/sheet.component';
import { titleCase } from '../rows/title-case';
import { CertificateLinkDialogs } from '../../transfer/certificate-link-dialogs.service';

const texts = {
  proof: { button: 'TransferCertificate.share', subject: 'Share.subjectProof', message: 'Share.messageProof' },
  transfer: {
    button: 'TransferCertificate.transfer',
    subject: 'Share.subjectTransfer',
    message: 'Share.messageTransfer',
  },
};

/** Shows the QR code of a link to the certificate, and shares the link. */
@Component({
  selector: 'app-transfer-proof-modal',
  imports: [ButtonComponent, LinkCodeComponent, SheetComponent],
  template: `
    <app-sheet ownWords [header]="titledHeader()" justifyContent="safe center">
      <lib-link-code #code class="large" [createLink]="linkCodeCreation()" />
      @if (code.qrCodeLink(); as link) {
        <app-button [button]="button()" (clickEvent)="share(link)" />
      }
    </app-sheet>
  `,
  styleUrl: './transfer.scss',
})
export class TransferProofModalComponent {
  readonly type = input.required<GivenLinkType>();
  readonly header = input<SheetHeader>();
  readonly linkCodeCreation = input.required<() => Promise<CertificateLink>>();

  private readonly links = inject(CertificateLinkDialogs);
  private readonly translate = inject(TranslateService);

  protected readonly titledHeader = computed((): SheetHeader => {
    const { title, icon } = this.header() ?? {};
    return { title: title && titleCase(title), icon };
  });
  protected readonly button = computed(() => blackButton(this.translate.instant(texts[this.type()].button) as string));

  protected share(link: string): void {
    const { subject, message } = texts[this.type()];
    this.links.shareLink(subject, message, link);
  }
}
