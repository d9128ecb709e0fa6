import { Component, input, output } from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { TranslatePipe } from '@ngx-translate/core';
import { NFTCardComponent } from '../../../core/ui/kit/page/nft-card.component';
import type { ProductTile } from '../brand-nft-list/product-card.component';

/** The redesigned cards of a brand's products or of the badges. Their picture is the `cornerPicture`. */
@Component({
  selector: 'app-nft-card-list',
  imports: [NgTemplateOutlet, NFTCardComponent, TranslatePipe],
  templateUrl: './nft-card-list.component.html',
  styleUrl: './nft-card-list.component.scss',
})
export class NftCardListComponent {
  /** Skeleton cards until they are known. */
  readonly tiles = input<readonly ProductTile[]>();
  readonly open = output<ProductTile>();
}
