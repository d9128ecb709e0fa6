import { TitleCasePipe } from '@angular/common';
import { Component, computed, input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { DialogRef } from '../../common/dialog-ref';
import {
  authenticityFailures,
  authenticityLabels,
  authenticityMarks,
  verdictOn,
  type Authenticity,
  type AuthenticityMarks,
} from '../../display/authenticity';
import { brandName } from '../../display/brand';
import { CheckAnswerComponent } from '../../passport/check-answer.component';
import { markOf } from '../../passport/mark';
import { ColonPipe } from '../../pipes/colon.pipe';
import { escapeHtml } from '../../pipes/escape-html';
import { ImageSourcePipe, SafeHtmlPipe } from '../../pipes/pipes';
import type { LogScreen } from '../log-screen';

const texts: Record<Authenticity, { heading: string; explanation: string }> = {
  genuine: { heading: 'authentic_certificate', explanation: 'explanation' },
  notGenuine: { heading: 'not_authentic_certificate', explanation: 'explanationBrandKo' },
  unknown: { heading: 'unchecked_certificate', explanation: 'explanationUnchecked' },
};

/** The verdict on a certificate's authenticity, with the three checks behind it and why any of them failed. */
@Component({
  selector: 'app-product-cert-verified',
  imports: [
    CheckAnswerComponent,
    ColonPipe,
    CustomizableModalWrapperComponent,
    ImageSourcePipe,
    IonButton,
    SafeHtmlPipe,
    TitleCasePipe,
    TranslatePipe,
  ],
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

  private readonly marks = computed(() => authenticityMarks(this.certificate()));
  protected readonly globalValidation = computed(() => verdictOn(this.marks()));
  protected readonly texts = computed(() => texts[this.globalValidation()]);
  protected readonly markOf = markOf;
  protected readonly checks = computed(() => checksOf(this.marks()));
  protected readonly brandName = computed(() => brandName(this.certificate().issuer?.identity) ?? '');
  /** The explanation is HTML, and the name is the issuer's own text. */
  protected readonly brandNameTranslation = computed(() => ({ brandname: escapeHtml(this.brandName()) }));

  ngOnInit(): void {
    this.logScreen()?.('product-cert-verified', { certificateId: this.certificateId() });
  }
}

function checksOf(marks: AuthenticityMarks): { holds?: boolean; label: string; whyNot: string }[] {
  const labels = authenticityLabels(marks);
  return (['isCertificateAuthentic', 'isBrandVerified', 'isBrandAuthentic'] as const).map((check) => ({
    holds: marks[check],
    label: labels[check],
    whyNot: marks[check] === undefined ? 'ProductVerifiedDetails.notChecked' : authenticityFailures[check],
  }));
}
