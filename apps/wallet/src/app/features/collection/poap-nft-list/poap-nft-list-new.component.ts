import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { TranslatePipe } from '@ngx-translate/core';
import { EmptyStateComponent } from '../../../core/ui/kit/page/empty-state.component';
import { HeaderAltComponent } from '../../../core/ui/kit/page/header-alt.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { NftCardListComponent } from '../nft-card-list/nft-card-list.component';
import { BadgeListService } from './badge-list.service';

/** The redesigned look of the badge list. */
@Component({
  selector: 'app-poap-nft-list-new',
  imports: [
    EmptyStateComponent,
    HeaderAltComponent,
    IonContent,
    IonInfiniteScroll,
    NftCardListComponent,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './poap-nft-list-new.component.html',
  styleUrl: './poap-nft-list-new.component.scss',
})
export class PoapNftListNewComponent {
  protected readonly list = inject(BadgeListService);
}
