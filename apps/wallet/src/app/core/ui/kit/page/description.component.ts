import { Component, ViewEncapsulation, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BrandTextComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { singleFlight } from '../../../helpers/single-flight';
import { openBrandLink } from '../../../platform/brand-address';
import { BrowserService } from '../../../platform/browser.service';
import { Dialogs } from '../../dialogs';
import { tellIfNotOpened } from '../../tell-if-not-opened';
import type { IconConfig } from '../icon.component';
import type { ListItemConfig } from '../list/list-item.component';
import { EllipsisPipe } from './ellipsis.pipe';

export interface DescriptionHeader {
  title: string;
  /** Its picture is shown above the title. */
  icon?: IconConfig;
}

/** Longer texts are cut, markup counted. */
const limit = 90;

/** The beginning of a long text. A tap opens the whole text in a sheet, with the rows. */
@Component({
  selector: 'app-description',
  imports: [BrandTextComponent, EllipsisPipe, TranslatePipe],
  template: `
    @if (text(); as text) {
      <lib-brand-text
        data-e2e="product-description"
        [text]="text | ellipsis: limit : true"
        (openLink)="openLink($event)"
      />
      @if (isCut()) {
        <!-- It covers the text, whose links may be cut too. -->
        <button type="button" [attr.aria-label]="'BrandPage.seeMore' | translate" (click)="openSheet()"></button>
      }
    }
  `,
  styleUrl: './description.component.scss',
  encapsulation: ViewEncapsulation.None, // the plus mark is part of the text's markup
})
export class DescriptionComponent {
  /** May hold a brand's markup. */
  readonly text = input<string | null>();
  readonly modalHeader = input<DescriptionHeader>();
  readonly propertiesItems = input<readonly ListItemConfig[]>([]);

  private readonly browser = inject(BrowserService);
  private readonly dialogs = inject(Dialogs);
  private readonly loader = inject(LoaderService);
  private readonly toaster = inject(ToasterService);

  protected readonly limit = limit;
  protected readonly isCut = computed(() => (this.text()?.length ?? 0) > limit);

  protected readonly openSheet = singleFlight(async () => {
    const { DescriptionModalComponent } = await this.loader.load(() => import('./description-modal.component'));
    await this.dialogs.modal(DescriptionModalComponent, {
      cssClass: 'modal--bottom',
      inputs: { description: this.text() ?? '', propertiesItems: this.propertiesItems(), ...this.modalHeader() },
    });
  });

  protected openLink(url: string): void {
    void tellIfNotOpened(this.toaster, openBrandLink(this.browser, url));
  }
}
