import { Component, effect, inject, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { TranslatePipe } from '@ngx-translate/core';
import { EmptyStateComponent } from '../../../core/ui/kit/page/empty-state.component';
import { HeaderAltComponent } from '../../../core/ui/kit/page/header-alt.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { BackupCheckService } from '../../backup/backup-check.service';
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

  constructor() {
    const backupCheck = inject(BackupCheckService);
    // A wallet with nothing but badges starts here, so this page reminds of a backup, as the collection does.
    effect(() => {
      if (this.list.state() !== 'read' || !this.list.tiles().length) return;
      untracked(() => backupCheck.displayIfNeededBackUpModal()).catch((error: unknown) =>
        console.warn('The backup could not be checked', error),
      );
    });
  }
}
