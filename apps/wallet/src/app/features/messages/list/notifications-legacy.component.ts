import { AsyncPipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { pictureUrl } from '@zerlinprivate/wallet-shared-components/display';
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { MessageTimePipe } from '../message-time.pipe';
import { NotificationService } from '../notification.service';

const batchSize = 12;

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
  private readonly navigation = inject(NavController);

  protected readonly messages = inject(NotificationService);
  protected readonly pictureUrl = pictureUrl;

  private readonly reading = toSignal(this.messages.$reading);
  private readonly count = signal(batchSize);

  protected readonly status = computed(() => this.reading()?.status ?? 'reading');
  protected readonly notifications = computed(() =>
    [...(this.reading()?.value ?? [])].sort((a, b) => Date.parse(b.time) - Date.parse(a.time)),
  );
  protected readonly shown = computed(() => this.notifications().slice(0, this.count()));
  protected readonly hasMore = computed(() => this.count() < this.notifications().length);

  constructor() {
    inject(EventLoggerService).logScreen('notif');
  }

  protected showMore(): void {
    this.count.update((count) => count + batchSize);
  }

  protected onNotificationClick(
    certificateId: string,
    isRead: boolean,
    messageId: ZerlinTokenId,
    network: Network,
  ): void {
    void this.navigation.navigateForward(['/notification', network, certificateId], {
      queryParams: { isRead, messageId },
    });
  }
}
