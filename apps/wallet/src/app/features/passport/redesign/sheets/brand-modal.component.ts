import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { authenticityTexts, type Authenticity } from '@zerlinprivate/wallet-shared-components/display';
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
      @if (warning(); as verdict) {
        <p class="warning" [class]="verdict">{{ texts[verdict] | translate }}</p>
      }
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
    .warning {
      width: fit-content;
      margin: 0 auto 16px;
      padding: 4px 12px;
      border-radius: 14px;
      background: #ededf0;
      color: #5f6063;
      font-size: 0.875rem;

      &.notGenuine {
        background: #ffdcd4;
        color: #b80f33;
      }
    }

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
  /** The verdict on a brand that is not known to be genuine. */
  readonly warning = input<Exclude<Authenticity, 'genuine'>>();
  /** HTML that the brand wrote. */
  readonly content = input<string | null>();
  readonly externalContents = input<ListItemConfig[]>([]);
  readonly socialNetworks = input<ListItemConfig[]>([]);
  readonly openBrowser = input.required<(url: string) => unknown>();

  protected readonly texts = authenticityTexts;
}
