import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { TranslatePipe } from '@ngx-translate/core';
import { HeaderAltComponent } from '../../../core/ui/kit/page/header-alt.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { getMediaCarouselItemFromCertificate } from '../../certificates/product-summary/media-carousel-mapper';
import { certificateSummaryMapper } from '../../certificates/product-summary/product-summary';
import { BrandProductsService } from '../brand-products.service';
import { NftCardListComponent } from '../nft-card-list/nft-card-list.component';
import { ListedBrandService } from './listed-brand.service';
import { productTileMapper } from './product-tile-mapper';

/** The redesigned look of a brand's list. */
@Component({
  selector: 'app-brand-product-list-new',
  imports: [
    HeaderAltComponent,
    IonContent,
    IonInfiniteScroll,
    NftCardListComponent,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './brand-product-list-new.page.html',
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
export class BrandProductListNewPage {
  protected readonly brand = inject(ListedBrandService);
  protected readonly list = inject(BrandProductsService);

  private readonly toCard = productTileMapper((certificate) => {
    const [slide] = getMediaCarouselItemFromCertificate(certificateSummaryMapper(certificate));
    return slide?.preview || slide?.url;
  });
  protected readonly nftCards = computed(() => this.list.products()?.map(this.toCard));
}
