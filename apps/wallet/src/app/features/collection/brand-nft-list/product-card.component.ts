import { AsyncPipe } from '@angular/common';
import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import type { ProductListItem } from '@zerlinprivate/wallet-shared-components/display';
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';

export interface ProductTile extends ProductListItem {
  network?: Network;
  isLoading?: boolean;
  isPending?: boolean;
  /** Undefined while the issuer's approval is not known. `false` earns a warning. */
  isApproved?: boolean;
  /** Nothing but a shared link says that this product exists. */
  isUnchecked?: boolean;
  /** Its name and pictures are placeholders. */
  isUnreadable?: boolean;
}

/** One product in a brand's list. Without a product it is a skeleton. */
@Component({
  selector: 'app-product-card',
  imports: [AsyncPipe, FadeInDirective, ImageProxyPipe, TranslatePipe],
  templateUrl: './product-card.component.html',
  styleUrl: './product-card.component.scss',
})
export class ProductCardComponent {
  readonly product = input<ProductTile>();
  readonly isPending = input(false);
  readonly open = output();
}
