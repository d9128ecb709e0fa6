import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { TranslatePipe } from '@ngx-translate/core';
import { PageHeaderForBrandComponent } from '../../../core/ui/page-header-for-brand.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { BrandNftListComponent } from '../brand-nft-list/brand-nft-list.component';
import { BadgeListService } from './badge-list.service';

/** The legacy look of the badge list. */
@Component({
  selector: 'app-poap-nft-list-legacy',
  imports: [
    BrandNftListComponent,
    IonContent,
    IonInfiniteScroll,
    PageHeaderForBrandComponent,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './poap-nft-list-legacy.component.html',
  styleUrl: './poap-nft-list-legacy.component.scss',
})
export class PoapNftListLegacyComponent {
  protected readonly list = inject(BadgeListService);
}
