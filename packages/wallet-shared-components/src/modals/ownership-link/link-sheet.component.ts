import { AsyncPipe } from '@angular/common';
import { Component, booleanAttribute, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateLink, CertificateSummary } from '@zerlin/zerlinjs';
import { CustomizableButtonComponent } from '../../common/customizable-button.component';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { FadeInDirective } from '../../common/fade-in.directive';
import { certificateDisplayMapper } from '../../display/certificate-mappers';
import { productNameOf } from '../../display/product-name';
import { ColonPipe } from '../../pipes/colon.pipe';
import { ImageProxyPipe, ImageSourcePipe } from '../../pipes/pipes';
import { ModalHeaderComponent } from '../modal-header.component';
import { LinkCodeComponent } from './link-code.component';

/** A certificate with the QR code of a link to it, and a button that shares the same link. */
@Component({
  selector: 'lib-link-sheet',
  imports: [
    AsyncPipe,
    ColonPipe,
    CustomizableButtonComponent,
    CustomizableModalWrapperComponent,
    FadeInDirective,
    ImageProxyPipe,
    ImageSourcePipe,
    LinkCodeComponent,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './link-sheet.component.html',
  styleUrl: './link-sheet.component.scss',
})
export class LinkSheetComponent {
  readonly certificate = input.required<CertificateSummary>();
  readonly createLink = input.required<() => Promise<CertificateLink>>();
  /** A translation key, as is `shareLabel`. */
  readonly heading = input.required<string>();
  readonly shareLabel = input.required<string>();
  readonly hasSerialNumber = input(false, { transform: booleanAttribute });
  readonly share = output<string>();

  protected readonly productNameOf = productNameOf;
  protected readonly productInfo = computed(
    () => certificateDisplayMapper(this.certificate()) ?? certificateDisplayMapper()!,
  );
  protected readonly serialNumber = computed(() =>
    this.hasSerialNumber() ? this.productInfo().serialNumber[0]?.value : undefined,
  );
}
