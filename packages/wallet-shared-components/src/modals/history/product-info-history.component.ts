import { Component, computed, inject, input, signal, type OnInit } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { DialogRef } from '../../common/dialog-ref';
import { FadeInDirective } from '../../common/fade-in.directive';
import type { BrandIdentity } from '../../display/brand';
import type { CertificateDisplay } from '../../display/certificate-display';
import {
  completedBy,
  eventDisplayMapper,
  selectHistoryEvents,
  type Answer,
  type CertificateHistory,
  type EventDisplay,
} from '../../display/event-display';
import { ImageSourcePipe } from '../../pipes/pipes';
import type { LogScreen } from '../log-screen';
import { ModalHeaderComponent } from '../modal-header.component';
import { EventsListComponent, type EventAnswer } from './events-list.component';
import { hasDetail } from './timeline-card';

/** Sends the owner's answer. If it gives a promise, another tap does nothing until that has settled. */
export type AnswerHandler = (answer: EventAnswer) => unknown;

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
  /** Undefined if they could not be read. */
  readonly events = input<CertificateHistory>();
  /** The events as they were read last, by signals. The list takes from there what `events` lacks, but no new event. */
  readonly latestEvents = input<() => CertificateHistory | undefined>();
  /** Ready-made items, such as a badge's. They are shown as they are, in place of `events`. */
  readonly displayEvents = input<readonly EventDisplay[]>();
  readonly certificateDisplay = input<Pick<CertificateDisplay, 'isOwner'> & Partial<CertificateDisplay>>();
  /** The certificate's issuer. */
  readonly identityBase = input<BrandIdentity>();
  /** For analytics only. */
  readonly certificateId = input<ZerlinTokenId>();
  /** The wallet's address. */
  readonly address = input<string>();
  readonly brandLogoHeader = input<string>();
  readonly logScreen = input.required<LogScreen>();
  /**
   * The owner's answer to an event, once the chain has confirmed it. The list follows the signals that this reads. Without
   * it, an answer counts once its handler has ended, unless that fails or gives `false`.
   */
  readonly confirmedAnswer = input<(eventId: ZerlinTokenId) => Answer | undefined>();
  readonly onAcceptEvent = input<AnswerHandler>();
  readonly onDeclineEvent = input<AnswerHandler>();

  readonly dialog = new DialogRef();

  private readonly locale = inject(TranslateService).getCurrentLang() ?? undefined;
  private readonly isOwner = computed(() => this.certificateDisplay()?.isOwner === true);
  private readonly beingAnswered = new Set<EventDisplay['id']>();
  /** The answers that the handlers have sent. */
  private readonly sentAnswers = signal<ReadonlyMap<ZerlinTokenId, Answer>>(new Map());

  private readonly history = computed(() => {
    const [events, latest] = [this.events(), this.latestEvents()?.()];
    if (!events || !latest) return events;
    return { transfer: latest.transfer, zerlinEvents: completedBy(latest.zerlinEvents, events.zerlinEvents) };
  });
  private readonly allEvents = computed(() => {
    const { isCertificateValid, isUnchecked } = this.certificateDisplay() ?? {};
    const shown = {
      issuerAddress: this.identityBase()?.address,
      isOwner: this.isOwner(),
      isForged: isCertificateValid === false && !isUnchecked,
    };
    return this.displayEvents() ?? selectHistoryEvents(this.history(), shown).map(eventDisplayMapper);
  });
  private readonly remainingEvents = computed(() =>
    this.allEvents().filter((event) => this.answerTo(event) !== 'refuse'),
  );
  /** The events whose detail the user has folded or unfolded. */
  private readonly toggled = signal<readonly EventDisplay['id'][]>([]);
  protected readonly viewedEvents = computed(() =>
    this.remainingEvents().map((event) => ({
      ...event,
      pending: event.pending && !this.answerTo(event),
      viewdetail: !!event.viewdetail !== this.toggled().includes(event.id),
    })),
  );

  protected readonly emptyText = computed(() =>
    this.events() || this.displayEvents() ? 'CertificateEvents.noHistory' : 'CertificateInfos.view.notLoaded',
  );

  /** The month of the last transfer, for the owner only. Right after a claim the history can lack it. */
  protected readonly ownerSince = computed(() => {
    const { timestamp, returnValues } = this.history()?.transfer.at(-1) ?? {};
    const isToOwner = isSameAddress(String(returnValues?.['_to']), this.address());
    if (!timestamp || !isToOwner || !this.isOwner() || this.displayEvents()) return undefined;
    return new Date(timestamp * 1000).toLocaleDateString(this.locale, { month: 'long', year: 'numeric' });
  });

  ngOnInit(): void {
    this.logScreen()('product-info-history', { certificateId: this.certificateId() });
  }

  protected onClickViewMore(index: number): void {
    const event = this.remainingEvents()[index]!;
    if (!hasDetail(event)) return;
    const { id } = event;
    this.toggled.update((all) => (all.includes(id) ? all.filter((each) => each !== id) : [...all, id]));
  }

  protected async send(answer: Answer, event: EventAnswer): Promise<void> {
    const handler = answer === 'accept' ? this.onAcceptEvent() : this.onDeclineEvent();
    const [eventId] = event;
    if (!handler || this.beingAnswered.has(eventId)) return;
    this.beingAnswered.add(eventId);
    try {
      const outcome = await this.dialog.during(async () => handler(event));
      if (outcome !== false) this.sentAnswers.update((answers) => new Map(answers).set(eventId, answer));
    } finally {
      this.beingAnswered.delete(eventId);
    }
  }

  private answerTo({ id, pending }: EventDisplay) {
    if (!pending || id === undefined) return undefined;
    const confirmedAnswer = this.confirmedAnswer();
    return confirmedAnswer ? confirmedAnswer(id) : this.sentAnswers().get(id);
  }
}
