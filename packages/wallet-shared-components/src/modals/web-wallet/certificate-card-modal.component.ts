import { AsyncPipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { CustomizableButtonComponent } from '../../common/customizable-button.component';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { DialogRef } from '../../common/dialog-ref';
import { FadeInDirective } from '../../common/fade-in.directive';
import { authenticityMarks } from '../../display/authenticity';
import { certificateDisplayMapper } from '../../display/certificate-mappers';
import { CertificateCardComponent } from '../../passport/certificate-card/certificate-card.component';
import { ImageProxyPipe, ImageSourcePipe } from '../../pipes/pipes';
import { ModalHeaderComponent } from '../modal-header.component';

/** The certificate as a card, and the way to a proof of ownership. */
@Component({
  selector: 'lib-certificate-card-modal',
  imports: [
    AsyncPipe,
    CertificateCardComponent,
    CustomizableButtonComponent,
    CustomizableModalWrapperComponent,
    FadeInDirective,
    ImageProxyPipe,
    ImageSourcePipe,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <lib-customizable-modal-wrapper>
      <lib-modal-header heading="" />
      @if (certificateSummary(); as certificate) {
        @if (certificateDisplay(); as display) {
          <div class="logo">
            <img
              [libFadeIn]="display.brandLogoHeaderReversed | imageSrc | imageProxy | async"
              [alt]="display.brandName"
            />
          </div>
        }
        @let marks = authenticity();
        <app-certificate-card
          [certificate]="certificate"
          [isCertificateAuthentic]="marks.isCertificateAuthentic"
          [isBrandVerified]="marks.isBrandVerified"
          [isBrandAuthentic]="marks.isBrandAuthentic"
        />
        <lib-customizable-button [label]="'CertificateCard.GenerateProof' | translate" (onClick)="generateProof()" />
      }
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './certificate-card-modal.component.scss',
})
export class CertificateCardModalComponent {
  readonly certificateSummary = input<CertificateSummary>();
  /** Opens the proof, which comes up once this modal has gone. */
  readonly proofLinkModal = input<() => unknown>();

  readonly dialog = new DialogRef();

  protected readonly certificateDisplay = computed(() => certificateDisplayMapper(this.certificateSummary()));
  protected readonly authenticity = computed(() => authenticityMarks(this.certificateSummary()));

  protected generateProof(): Promise<void> {
    this.proofLinkModal()?.();
    return this.dialog.close();
  }
}
