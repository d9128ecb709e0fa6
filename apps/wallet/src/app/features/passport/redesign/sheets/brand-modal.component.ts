import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { BrandTextComponent } from '@zerlinprivate/wallet-shared-components/passport';
import type { ListItemConfig } from '../../../../core/ui/kit/list/list-item.component';
import { ListComponent } from '../../../../core/ui/kit/list/list.component';
import { SheetComponent, type SheetHeader } from '../../../../core/ui/kit/sheet/sheet.component';

/** Who issued a product: the brand's description, its links and its social networks. */
@Component({
  selector: 'app-brand-modal',
  imports: [BrandTextComponent, ListComponent, SheetComponent, TranslatePipe],
  template: `
    <app-sheet [header]="header()">
      @if (content(); as description) {
        <lib-brand-text [text]="description" (openLink)="openBrowser()($event)" />
      } @else {
        <p>{{ 'BrandPage.noDescription' | translate }}</p>
      }
      @if (externalContents().length) {
        <app-list [title]="'BrandPage.externalContents' | translate" [listItems]="externalContents()" />
      }
      @if (socialNetworks().length) {
        <app-list [title]="'BrandPage.socialNetworks' | translate" [listItems]="socialNetworks()" />
      }
    </app-sheet>
  `,
  styles: `
    lib-brand-text,
    app-list {
      width: 100%;
      overflow-wrap: anywhere;
    }

    app-list {
      margin-top: 16px;
    }
  `,
})
export class BrandModalComponent {
  readonly header = input.required<SheetHeader>();
  /** HTML that the brand wrote. */
  readonly content = input<string | null>();
  readonly externalContents = input<ListItemConfig[]>([]);
  readonly socialNetworks = input<ListItemConfig[]>([]);
  readonly openBrowser = input.required<(url: string) => unknown>();
}
