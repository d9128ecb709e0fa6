import { AsyncPipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { defaultImages, pictureUrl } from '@zerlinprivate/wallet-shared-components/display';
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { inBatches } from '../../../core/ui/in-batches';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { MessageTimePipe } from '../message-time.pipe';
import { NotificationListService } from './notification-list.service';

/** All messages, newest first. A tap opens the thread of the message's certificate. */
@Component({
  selector: 'app-notifications-legacy',
  imports: [
    AsyncPipe,
    FadeInDirective,
    ImageProxyPipe,
    IonContent,
    IonHeader,
    IonInfiniteScroll,
    IonProgressBar,
    IonTitle,
    IonToolbar,
    MessageTimePipe,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './notifications-legacy.component.html',
  styleUrl: './notifications-legacy.component.scss',
})
export class NotificationsLegacyComponent {
  protected readonly list = inject(NotificationListService);
  protected readonly batches = inBatches(this.list.notifications);
  protected readonly pictureUrl = pictureUrl;
  protected readonly noPicture = defaultImages.logoSquare;
}
