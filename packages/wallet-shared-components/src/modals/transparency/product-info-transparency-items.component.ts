import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { FadeInDirective } from '../../common/fade-in.directive';
import { isCertificateValid } from '../../display/authenticity';
import { certificateDisplayMapper } from '../../display/certificate-mappers';
import { withTitle, type TransparencyItem } from '../../display/entries';
import { ImageSourcePipe } from '../../pipes/pipes';
import { EventsListComponent } from '../history/events-list.component';
import { ModalHeaderComponent } from '../modal-header.component';
import { withoutWebsites } from './transparency-gallery';

/** The transparency items in a certificate's own content. */
@Component({
  selector: 'app-product-info-transparencyitems',
  imports: [
    CustomizableModalWrapperComponent,
    EventsListComponent,
    FadeInDirective,
    ImageSourcePipe,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <lib-customizable-modal-wrapper>
      <lib-modal-header [heading]="'CertificateTransparency.transparency' | translate" />
      @if (events().length) {
        <!-- Any address: without one, the list would take the items for the wallet's own. -->
        <app-events-list
          eventType="transparency"
          address=""
          [events]="events()"
          (onClickViewMore)="onClickViewMore($event)"
        />
      } @else {
        <p class="state">{{ 'CertificateTransparency.empty' | translate }}</p>
      }
      @if (brandLogoHeader(); as logo) {
        <img [libFadeIn]="logo | imageSrc" alt="" />
      }
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './transparency.scss',
})
export class ProductInfoTransparencyItemsComponent {
  readonly certificate = input.required<CertificateSummary>();
  readonly brandLogoHeader = input<string>();
  readonly onTransparencyItemClick = input.required<(item: TransparencyItem) => unknown>();

  private readonly heading = inject(TranslateService).instant('CertificateTransparency.transparency') as string;
  protected readonly transparencyItems = computed(() => {
    const items = certificateDisplayMapper(this.certificate())?.transparencyItems ?? [];
    return isCertificateValid(this.certificate()) ? items : items.map(withoutWebsites);
  });
  /** Without the item's other members: the timeline would take a brand's own `date` for one of the wallet's. */
  protected readonly events = computed(() =>
    this.transparencyItems().map(({ title, subtitle, description, category, medias }) => {
      return withTitle({ title, subtitle, description, category, medias, avatar: 'no' }, this.heading);
    }),
  );

  protected onClickViewMore(index: number): void {
    const item = this.transparencyItems()[index]!;
    if (item.description) this.onTransparencyItemClick()(item);
  }
}
