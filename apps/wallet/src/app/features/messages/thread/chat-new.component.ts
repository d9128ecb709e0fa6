import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  afterRenderEffect,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { authenticityOf, doubtOf, lineOf, productNameOf } from '@zerlinprivate/wallet-shared-components/display';
import { distinctUntilChanged, fromEvent, map, merge, startWith, takeUntil, type Subscription } from 'rxjs';
import { wantsLessMotion } from '../../../core/helpers/reduced-motion';
import { singleFlight } from '../../../core/helpers/single-flight';
import { NavigationService } from '../../../core/platform/navigation.service';
import { statusBarOfPage } from '../../../core/platform/status-bar.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { MediaCarouselFullscreenComponent } from '../../../core/ui/kit/media/media-carousel-fullscreen.component';
import type { FullscreenRequest, MediaCarouselItem } from '../../../core/ui/kit/media/media-carousel-item';
import { EmptyStateComponent } from '../../../core/ui/kit/page/empty-state.component';
import { HeaderAltComponent, type HeaderActionItem } from '../../../core/ui/kit/page/header-alt.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { getMediaCarouselItemFromCertificate } from '../../certificates/product-summary/media-carousel-mapper';
import { certificateSummaryMapper } from '../../certificates/product-summary/product-summary';
import type { EnrichedNotification } from '../enriched-notification';
import { NotificationService } from '../notification.service';
import { OptInOutModalComponent } from '../senders/opt-in-out-modal.component';
import { MessageItemComponent } from './message-item.component';
import { getMedias } from './message-mapper';
import { ThreadService } from './thread.service';

/** The redesigned thread. Its messages count as read once it is closed. */
@Component({
  selector: 'app-chat-new',
  imports: [
    EmptyStateComponent,
    HeaderAltComponent,
    IonContent,
    IonProgressBar,
    MediaCarouselFullscreenComponent,
    MessageItemComponent,
    ReadFailedComponent,
    TranslatePipe,
  ],
  providers: [ThreadService],
  templateUrl: './chat-new.component.html',
  styleUrl: './chat-new.component.scss',
  host: { '[class.covered]': 'viewer()' },
})
export class ChatNewComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly injector = inject(Injector);
  private readonly navigation = inject(NavigationService);
  private readonly translate = inject(TranslateService);
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  protected readonly notifications = inject(NotificationService);
  protected readonly thread = inject(ThreadService);

  protected readonly firstUnread = computed(() => this.thread.messages().find(({ isRead }) => !isRead));
  /** The media over the whole screen. */
  protected readonly viewer = signal<{ medias: MediaCarouselItem[]; index: number } | undefined>(undefined);

  private opener?: HTMLElement;

  protected readonly title = computed(() => {
    const { certificate } = this.thread;
    if (certificate.isLoading()) return this.text('Chat.chat');
    const name = certificate.hasValue() && lineOf(certificate.value().content?.data?.['name']);
    return productNameOf(name || '', this.thread.certificateId);
  });

  protected readonly action: HeaderActionItem = {
    icon: {
      name: 'icon-nft-settings',
      fontSize: 24,
      fontWeight: 500,
      borderRadius: '12px',
      backgroundColor: 'transparent',
    },
    label: this.text('Notification.notiOptions'),
    action: () => this.openOptInOutModal(),
  };

  constructor() {
    statusBarOfPage(
      () => (this.viewer() ? 'transparentBackground' : 'blackText'),
      () => !!this.viewer(),
    );

    // The page is destroyed when the user closes the thread, and not when another page covers it.
    inject(DestroyRef).onDestroy(() => this.thread.markShownAsRead());

    // Once, when the list appears.
    afterRenderEffect((onCleanup) => {
      const list = this.list()?.nativeElement;
      if (!list) return;
      const showing = showFirstUnreadOf(list);
      onCleanup(() => showing.unsubscribe());
    });
  }

  protected onClickBack(): void {
    this.navigation.back();
  }

  protected openFullscreen(message: EnrichedNotification, { currentMediaIndex: index }: FullscreenRequest): void {
    this.opener = document.activeElement as HTMLElement;
    this.viewer.set({ medias: getMedias(message.medias), index });
  }

  protected closeFullscreen(): void {
    this.viewer.set(undefined);
    afterNextRender(() => this.opener?.focus({ preventScroll: true }), { injector: this.injector });
  }

  private readonly openOptInOutModal = singleFlight(async () => {
    const { certificateId, network } = this.thread;
    const certificate = this.thread.certificate.hasValue() ? this.thread.certificate.value() : undefined;
    const isApproved = certificate?.issuer?.identity.isApproved;
    const [media] = isApproved ? getMediaCarouselItemFromCertificate(certificateSummaryMapper(certificate)) : [];
    await this.dialogs.modal(OptInOutModalComponent, {
      cssClass: 'modal--bottom',
      inputs: { data: { title: this.title(), media }, certificateId, network },
      doubt: () => certificate && doubtOf(authenticityOf(certificate)),
    });
  });

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}

/**
 * Scrolls to the first unread message, or to the last one if all are read. When a picture above it loads late, it
 * scrolls there again, until the user touches or types something. Other pictures move nothing: a screen reader scrolls
 * without a gesture.
 */
function showFirstUnreadOf(list: HTMLElement): Subscription {
  const message = list.querySelector<HTMLElement>('.first-unread') ?? (list.lastElementChild as HTMLElement);
  const gestures = ['pointerdown', 'wheel', 'keydown'].map((gesture) => fromEvent(document, gesture));
  return fromEvent(list, 'load', { capture: true })
    .pipe(
      startWith(undefined),
      map(() => message.offsetTop),
      distinctUntilChanged(),
      takeUntil(merge(...gestures)),
    )
    .subscribe(() => message.scrollIntoView({ behavior: wantsLessMotion() ? 'instant' : 'smooth' }));
}
