import { AsyncPipe } from '@angular/common';
import { Component, ElementRef, effect, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { provesOwnership, type ExternalContent } from '@zerlinprivate/wallet-shared-components/display';
import { BrandTextComponent, FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { addIcons } from 'ionicons';
import { alertCircleOutline, close, optionsOutline } from 'ionicons/icons';
import { wantsLessMotion } from '../../../core/helpers/reduced-motion';
import { singleFlight } from '../../../core/helpers/single-flight';
import { NavigationService } from '../../../core/platform/navigation.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { isActionLink } from '../../brand-links/action-link';
import type { EnrichedNotification } from '../enriched-notification';
import { MessageTimePipe } from '../message-time.pipe';
import { NotificationService } from '../notification.service';
import { NotiOptionComponent } from '../senders/noti-option.component';
import { ThreadService } from './thread.service';

/** The messages about one certificate, the newest at the bottom. Opening them marks them as read. */
@Component({
  selector: 'app-chat-legacy',
  imports: [
    AsyncPipe,
    BrandTextComponent,
    FadeInDirective,
    ImageProxyPipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonProgressBar,
    IonTitle,
    IonToolbar,
    MessageTimePipe,
    ReadFailedComponent,
    TranslatePipe,
  ],
  providers: [ThreadService],
  templateUrl: './chat-legacy.component.html',
  styleUrl: './chat-legacy.component.scss',
})
export class ChatLegacyComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavigationService);
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  protected readonly notifications = inject(NotificationService);
  protected readonly thread = inject(ThreadService);

  constructor() {
    addIcons({ alertCircleOutline, close, optionsOutline });
    this.thread.markAllAsRead();
    effect((onCleanup) => {
      const list = this.list()?.nativeElement;
      if (!list) return;
      // It also grows when its pictures have loaded.
      const observer = new ResizeObserver(() => showLastOf(list));
      observer.observe(list);
      onCleanup(() => observer.disconnect());
    });
  }

  /** Here only a proof or a token goes by the link's type. `zerlin:` makes an action link, and the rest opens as a page. */
  protected openLink(message: EnrichedNotification, link: ExternalContent): void {
    const isProof = provesOwnership(link.type) && !isActionLink(link.url);
    void this.thread.openLink(message, isProof ? link : { url: link.url });
  }

  protected onClickNavBack(): void {
    this.navigation.back();
  }

  protected readonly onClickShowOption = singleFlight(async () => {
    const { certificateId, network } = this.thread;
    const inputs = { certificateId, network };
    await this.dialogs.modal(NotiOptionComponent, {
      cssClass: 'middle auto-height',
      inputs,
    });
  });
}

/** If the last message is taller than the page, its beginning is shown. */
function showLastOf(list: HTMLElement): void {
  list.lastElementChild?.scrollIntoView({ behavior: wantsLessMotion() ? 'instant' : 'smooth' });
}
