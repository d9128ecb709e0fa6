import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import { inBatches } from '../../../core/ui/in-batches';
import { EmptyStateComponent } from '../../../core/ui/kit/page/empty-state.component';
import { HeaderAltComponent } from '../../../core/ui/kit/page/header-alt.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { NotificationItemComponent } from './notification-item.component';
import { NotificationListService } from './notification-list.service';
import { notificationsMapper } from './notifications-mapper';

/** The redesigned list: a row for each certificate that has messages. A tap opens its thread. */
@Component({
  selector: 'app-notifications-new',
  imports: [
    EmptyStateComponent,
    HeaderAltComponent,
    IonContent,
    IonInfiniteScroll,
    IonProgressBar,
    NotificationItemComponent,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './notifications-new.component.html',
  styleUrl: './notifications-new.component.scss',
})
export class NotificationsNewComponent {
  protected readonly list = inject(NotificationListService);
  protected readonly groups = computed(() => notificationsMapper(this.list.notifications()));
  protected readonly batches = inBatches(this.groups);
}
