import { Component, computed, inject, input, linkedSignal, type OnInit } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { CertificateEventsSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { FadeInDirective } from '../../common/fade-in.directive';
import type { BrandIdentity } from '../../display/brand';
import type { CertificateDisplay } from '../../display/certificate-display';
import { eventDisplayMapper, selectHistoryEvents, type EventDisplay } from '../../display/event-display';
import { ImageSourcePipe } from '../../pipes/pipes';
import type { LogScreen } from '../log-screen';
import { ModalHeaderComponent } from '../modal-header.component';
import { EventsListComponent, type EventAnswer } from './events-list.component';
import { hasDetail } from './timeline-card';

/** Sends the owner's answer, and resolves with true once the chain has confirmed it. */
export type AnswerHandler = (answer: EventAnswer) => Promise<boolean>;

/** A certificate's transfers and events, newest first. Its owner accepts or refuses the pending ones here. */
@Component({
  selector: 'app-product-info-history',
  imports: [
    CustomizableModalWrapperComponent,
    EventsListComponent,
    FadeInDirective,
    ImageSourcePipe,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './product-info-history.component.html',
  styleUrl: './product-info-history.component.scss',
})
export class ProductInfoHistoryComponent implements OnInit {
  readonly events = input<Pick<CertificateEventsSummary, 'transfer' | 'zerlinEvents'>>();
  /** Ready-made items, such as a badge's. They are shown as they are, in place of `events`. */
  readonly displayEvents = input<readonly EventDisplay[]>();
  readonly certificateDisplay = input<Pick<CertificateDisplay, 'isOwner'>>();
  /** The certificate's issuer. */
  readonly identityBase = input<BrandIdentity>();
  /** For analytics only. */
  readonly certificateId = input<ZerlinTokenId>();
  /** The wallet's address. */
  readonly address = input<string>();
  readonly brandLogoHeader = input<string>();
  readonly logScreen = input.required<LogScreen>();
  readonly onAcceptEvent = input<AnswerHandler>();
  readonly onDeclineEvent = input<AnswerHandler>();

  private readonly locale = inject(TranslateService).getCurrentLang() ?? undefined;
  private readonly isOwner = computed(() => this.certificateDisplay()?.isOwner === true);
  private readonly beingAnswered = new Set<EventDisplay['id']>();

  protected readonly viewedEvents = linkedSignal(() => {
    const viewer = { issuerAddress: this.identityBase()?.address, isOwner: this.isOwner() };
    return this.displayEvents() ?? selectHistoryEvents(this.events(), viewer).map(eventDisplayMapper);
  });

  /** The month of the last transfer, for the owner only. */
  protected readonly ownerSince = computed(() => {
    const seconds = this.events()?.transfer.at(-1)?.timestamp;
    if (!seconds || !this.isOwner() || this.displayEvents()) return undefined;
    return new Date(seconds * 1000).toLocaleDateString(this.locale, { month: 'long', year: 'numeric' });
  });

  ngOnInit(): void {
    this.logScreen()('product-info-history', { certificateId: this.certificateId() });
  }

  protected onClickViewMore(index: number): void {
    this.viewedEvents.update((events) =>
      events.map((event, at) =>
        at === index && hasDetail(event) ? { ...event, viewdetail: !event.viewdetail } : event,
      ),
    );
  }

  protected async acceptEvent(answer: EventAnswer): Promise<void> {
    if (!(await this.send(answer, this.onAcceptEvent()))) return;
    this.viewedEvents.update((events) =>
      events.map((event) => (event.id === answer[0] ? { ...event, pending: false } : event)),
    );
  }

  protected async refuseEvent(answer: EventAnswer): Promise<void> {
    if (!(await this.send(answer, this.onDeclineEvent()))) return;
    // By id: another refusal may have moved the event since the tap.
    this.viewedEvents.update((events) => events.filter(({ id }) => id !== answer[0]));
  }

  /** A tap on either button does nothing while that event's answer is on its way. */
  private async send(answer: EventAnswer, handler?: AnswerHandler): Promise<boolean> {
    const [eventId] = answer;
    if (!handler || this.beingAnswered.has(eventId)) return false;
    this.beingAnswered.add(eventId);
    try {
      return await handler(answer);
    } finally {
      this.beingAnswered.delete(eventId);
    }
  }
}
