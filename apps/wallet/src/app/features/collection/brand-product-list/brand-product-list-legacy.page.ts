import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { PageHeaderForBrandComponent } from '../../../core/ui/page-header-for-brand.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { BrandNftListComponent } from '../brand-nft-list/brand-nft-list.component';
import { BrandProductsService } from '../brand-products.service';
import { ListedBrandService } from './listed-brand.service';
import { productTileMapper } from './product-tile-mapper';

/** The legacy look of a brand's list. */
@Component({
  selector: 'app-brand-product-list-legacy',
  imports: [BrandNftListComponent, IonContent, IonInfiniteScroll, PageHeaderForBrandComponent, ReadFailedComponent],
  templateUrl: './brand-product-list-legacy.page.html',
  styles: `
    :host {
      display: contents; /* Ionic lays out the header and the content as those of the page */
    }

    /* Without a height it never fires. */
    ion-infinite-scroll {
      height: 1px;
    }
  `,
})
export class BrandProductListLegacyPage {
  protected readonly brand = inject(ListedBrandService);
  protected readonly list = inject(BrandProductsService);

  private readonly toTile = productTileMapper();
  protected readonly subProducts = computed(() => this.list.products()?.map(this.toTile));
}
