import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import type { IconConfig } from '../../../../core/ui/kit/icon.component';
import { ListItemComponent, type ListItemConfig } from '../../../../core/ui/kit/list/list-item.component';
import { sheetIcon } from '../../../../core/ui/kit/sheet/sheet-icon';
import { SheetComponent } from '../../../../core/ui/kit/sheet/sheet.component';
import type { TransparencyItem } from '../../../certificates/product-summary/product-summary';
import { mapTransparencyItemsToListItems } from '../rows/transparency-rows';

export interface ChosenTransparencyItem {
  item: TransparencyItem;
  /** The icon of the item's row. */
  icon?: IconConfig;
}

/** What a brand tells about how its product was made. Answers with the item that the user wants to read. */
@Component({
  selector: 'app-transparency-modal',
  imports: [ListItemComponent, SheetComponent, TranslatePipe],
  template: `
    <app-sheet
      data-e2e="transparency-modal"
      [header]="{ title: 'ProductDetails.transparency' | translate, icon: headerIcon }"
    >
      @for (row of rows(); track $index) {
        <app-list-item [item]="row" [isLastItem]="$last" />
      }
    </app-sheet>
  `,
  styles: `
    app-list-item {
      width: 100%;
    }
  `,
})
export class TransparencyModalComponent {
  readonly transparencyItems = input.required<readonly TransparencyItem[]>();

  readonly dialog = new DialogRef<ChosenTransparencyItem>();

  protected readonly headerIcon = sheetIcon('icon-transparency');
  protected readonly rows = computed(() => {
    const items = this.transparencyItems();
    const rows = mapTransparencyItemsToListItems(items, (item, icon) => this.dialog.close({ item, icon }));
    return rows.map((row, index): ListItemConfig =>
      hasDetails(items[index]!) ? row : { ...row, actionIcon: 'none', action: undefined },
    );
  });
}

/** An entry of a document may have no page of its own. */
const hasDetails = (item: TransparencyItem): boolean => item.transparencyType === 'v2' || !!item.detail?.htmlPage;
