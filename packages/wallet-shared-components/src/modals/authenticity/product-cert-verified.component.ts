import { TitleCasePipe } from '@angular/common';
import { Component, computed, input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { DialogRef } from '../../common/dialog-ref';
import { authenticityLabels, authenticityMarks, isCertificateValid } from '../../display/authenticity';
import { brandName } from '../../display/brand';
import { markOf } from '../../passport/mark';
import { escapeHtml } from '../../pipes/escape-html';
import { ImageSourcePipe, SafeHtmlPipe } from '../../pipes/pipes';
import type { LogScreen } from '../log-screen';

/** The verdict on a certificate's authenticity, with the three checks behind it and why any of them failed. */
@Component({
  selector: 'app-product-cert-verified',
  imports: [CustomizableModalWrapperComponent, ImageSourcePipe, IonButton, SafeHtmlPipe, TitleCasePipe, TranslatePipe],
  templateUrl: './product-cert-verified.component.html',
  styleUrl: './product-cert-verified.component.scss',
})
export class ProductCertVerifiedComponent implements OnInit {
  readonly certificate = input.required<CertificateSummary>();
  /** For analytics only. */
  readonly certificateId = input<ZerlinTokenId>();
  readonly network = input<string>();
  readonly logScreen = input<LogScreen>();

  readonly dialog = new DialogRef();

  protected readonly globalValidation = computed(() => isCertificateValid(this.certificate()));
  protected readonly mark = computed(() => markOf(this.globalValidation()));
  protected readonly checks = computed(() => checksOf(this.certificate()));
  protected readonly brandName = computed(() => brandName(this.certificate().issuer?.identity) ?? '');
  /** The explanation is HTML, and the name is the issuer's own text. */
  protected readonly brandNameTranslation = computed(() => ({ brandname: escapeHtml(this.brandName()) }));

  ngOnInit(): void {
    this.logScreen()?.('product-cert-verified', { certificateId: this.certificateId() });
  }
}

function checksOf(certificate: CertificateSummary): { holds?: boolean; label: string; whyNot: string }[] {
  const marks = authenticityMarks(certificate);
  const labels = authenticityLabels(marks);
  // A document that could not be read fails its checks too, but is not called a forgery.
  const notChecked = 'ProductVerifiedDetails.notChecked';
  const identity = certificate.issuer?.identity.data;
  return [
    {
      holds: marks.isCertificateAuthentic,
      label: labels.isCertificateAuthentic,
      whyNot: certificate.content?.data ? 'ProductVerifiedDetails.contentAltered' : notChecked,
    },
    {
      holds: marks.isBrandVerified,
      label: labels.isBrandVerified,
      whyNot: identity ? 'ProductVerifiedDetails.brandNotApproved' : notChecked,
    },
    {
      holds: marks.isBrandAuthentic,
      label: labels.isBrandAuthentic,
      whyNot: identity ? 'ProductVerifiedDetails.identityAltered' : notChecked,
    },
  ];
}
