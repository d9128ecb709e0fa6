import { Component, computed, inject, input } from '@angular/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BrandTextComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { openBrandLink } from '../../../platform/brand-address';
import { BrowserService } from '../../../platform/browser.service';
import { tellIfNotOpened } from '../../tell-if-not-opened';
import type { IconConfig } from '../icon.component';
import { ListItemComponent, type ListItemConfig } from '../list/list-item.component';
import { SheetComponent, type SheetHeader } from '../sheet/sheet.component';

/** A sheet with a whole text, and rows under it. */
@Component({
  selector: 'app-description-modal',
  imports: [BrandTextComponent, ListItemComponent, SheetComponent],
  template: `
    <app-sheet [header]="header()">
      <lib-brand-text class="description" [text]="description()" (openLink)="openLink($event)" />
      <div class="list-item-container">
        @for (item of propertiesItems(); track $index) {
          @if (item) {
            <app-list-item [item]="item" [isLastItem]="$last" />
          }
        }
      </div>
    </app-sheet>
  `,
})
export class DescriptionModalComponent {
  /** May hold a brand's markup. */
  readonly description = input('');
  readonly title = input<string>();
  readonly icon = input<IconConfig>();
  readonly propertiesItems = input<readonly (ListItemConfig | undefined)[]>([]);

  private readonly browser = inject(BrowserService);
  private readonly toaster = inject(ToasterService);

  protected readonly header = computed<SheetHeader>(() => {
    const icon = this.icon();
    const size = { width: '72px', height: '72px', borderRadius: '16px' };
    return {
      title: this.title(),
      icon: icon && {
        ...icon,
        ...size,
        backgroundColor: 'var(--color-new-picture)',
        image: icon.image && { ...size, ...icon.image },
      },
    };
  });

  protected openLink(url: string): void {
    void tellIfNotOpened(this.toaster, openBrandLink(this.browser, url));
  }
}
