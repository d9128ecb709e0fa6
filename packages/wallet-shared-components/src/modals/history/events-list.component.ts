import { AsyncPipe } from '@angular/common';
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { chevronDown, chevronForward, close, personCircle } from 'ionicons/icons';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { FadeInDirective } from '../../common/fade-in.directive';
import { JazziconComponent } from '../../common/jazzicon.component';
import { ImageProxyPipe, ImageSourcePipe, SafeHtmlPipe } from '../../pipes/pipes';
import { timelineCard, type TimelineItem } from './timeline-card';

/** The event that the owner answers, and its place in the list. */
export type EventAnswer = [eventId: string | number, index: number];

/** A vertical timeline of cards. It neither sorts nor changes its items: it tells its host what the user taps. */
@Component({
  selector: 'app-events-list',
  imports: [
    AsyncPipe,
    CustomizableModalWrapperComponent,
    FadeInDirective,
    ImageProxyPipe,
    ImageSourcePipe,
    IonButton,
    IonIcon,
    IonSkeletonText,
    JazziconComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  templateUrl: './events-list.component.html',
  styleUrls: ['./events-list.component.scss', './events-list-labels.scss'],
})
export class EventsListComponent {
  readonly events = input<readonly TimelineItem[]>();
  /** Shows a skeleton in place of the list. */
  readonly loader = input(false);
  /** The wallet's address, which tells its own items from others'. */
  readonly address = input<string>();
  /** Selects the look. */
  readonly eventType = input<'history' | 'transparency' | 'transparencyItems' | 'pgeneve' | 'swissmade'>('history');
  /** A tapped item slides in with its full text. */
  readonly isSlide = input(false);

  /* eslint-disable @angular-eslint/no-output-on-prefix -- the names that hosts bind */
  readonly onClickViewMore = output<number>();
  readonly onClickRefuseEvent = output<EventAnswer>();
  readonly onClickAcceptEvent = output<EventAnswer>();
  /* eslint-enable @angular-eslint/no-output-on-prefix */

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly translate = inject(TranslateService);
  private readonly locale = this.translate.getCurrentLang() ?? undefined;

  protected readonly icons = { chevronDown, chevronForward, close, personCircle };
  protected readonly cards = computed(() =>
    (this.events() ?? []).map((item) => timelineCard(item, this.address(), this.locale)),
  );
  /** Kept when the slide closes, so that it does not go blank while it moves out. */
  protected readonly slideIndex = signal(0);
  protected readonly isSlideOpen = signal(false);

  protected clickViewMore(index: number): void {
    this.onClickViewMore.emit(index);
    if (!this.isSlide()) return;
    this.slideIndex.set(index);
    this.moveSlide(true, '.internalSlide button');
  }

  protected onClickClose(): void {
    this.moveSlide(false, `.eventMain_${this.slideIndex()} button`);
  }

  /** An issuer can write any kind of event. One without a translation is shown as it is. */
  protected typeLabel(type: string): string {
    const key = `eventType.${type}`;
    const label: unknown = this.translate.instant(key);
    return typeof label === 'string' && label !== key ? label : type;
  }

  /** The slide that moves out becomes inert, so the focus moves to the other one, which also scrolls it into view. */
  private moveSlide(isOpen: boolean, focusAt: string): void {
    this.isSlideOpen.set(isOpen);
    const focus = () => this.host.querySelector<HTMLElement>(focusAt)?.focus();
    afterNextRender(focus, { injector: this.injector });
  }
}
