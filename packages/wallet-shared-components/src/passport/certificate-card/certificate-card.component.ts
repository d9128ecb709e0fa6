import { AsyncPipe } from '@angular/common';
import { Component, computed, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { CustomThemeWrapperComponent } from '../../common/custom-theme-wrapper.component';
import { FadeInDirective } from '../../common/fade-in.directive';
import { authenticityLabels, verdictOn } from '../../display/authenticity';
import { getFirstPicture, pictureUrl } from '../../display/certificate-display';
import { certificateDisplayMapper } from '../../display/certificate-mappers';
import { productNameOf } from '../../display/product-name';
import { ColonPipe } from '../../pipes/colon.pipe';
import { ImageProxyPipe, ImageSourcePipe } from '../../pipes/pipes';
import { CheckAnswerComponent } from '../check-answer.component';
import { markOf } from '../mark';
import { labelledSerialNumbers } from '../serial-numbers';

/** A certificate as a card: the product on the front, the checks of its authenticity on the back. */
@Component({
  selector: 'app-certificate-card',
  imports: [
    AsyncPipe,
    CheckAnswerComponent,
    ColonPipe,
    CustomThemeWrapperComponent,
    FadeInDirective,
    ImageProxyPipe,
    ImageSourcePipe,
    TranslatePipe,
  ],
  templateUrl: './certificate-card.component.html',
  styleUrl: './certificate-card.component.scss',
})
export class CertificateCardComponent {
  readonly certificate = input.required<CertificateSummary>();
  // A check without an answer is undefined.
  readonly isCertificateAuthentic = input<boolean>();
  readonly isBrandVerified = input<boolean>();
  readonly isBrandAuthentic = input<boolean>();

  protected readonly productNameOf = productNameOf;
  protected readonly certificateDisplay = computed(() => certificateDisplayMapper(this.certificate()));
  protected readonly certificatePicture = computed(() => {
    const display = this.certificateDisplay();
    return display && pictureUrl(getFirstPicture(display));
  });
  protected readonly serialNumbers = computed(() => labelledSerialNumbers(this.certificateDisplay()));
  private readonly marks = computed(() => ({
    isCertificateAuthentic: this.isCertificateAuthentic(),
    isBrandVerified: this.isBrandVerified(),
    isBrandAuthentic: this.isBrandAuthentic(),
  }));
  protected readonly checks = computed(() => {
    const marks = this.marks();
    const labels = authenticityLabels(marks);
    return [
      { holds: marks.isCertificateAuthentic, label: labels.isCertificateAuthentic },
      { holds: marks.isBrandVerified, label: labels.isBrandVerified },
      { holds: marks.isBrandAuthentic, label: labels.isBrandAuthentic },
    ];
  });
  protected readonly mark = computed(() => {
    const verdict = verdictOn(this.marks());
    return verdict !== 'unknown' && markOf(verdict === 'genuine');
  });

  /** True while the back is up. */
  protected readonly flipClass = signal(false);

  protected flipCard(): void {
    this.flipClass.update((isFlipped) => !isFlipped);
  }

  /** Tap, click and sideways swipe all end so, once each; a touch that scrolls the page is cancelled instead. */
  protected release({ button, isPrimary }: PointerEvent): void {
    if (isPrimary && button === 0) this.flipCard();
  }
}
