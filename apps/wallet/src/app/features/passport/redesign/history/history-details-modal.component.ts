import { Component, computed, inject, input } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { ProtocolEventSummary } from '@zerlin/zerlinjs';
import { eventContent, type Answer } from '@zerlinprivate/wallet-shared-components/display';
import { DialogRef, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { PlayerComponent } from '@zerlinprivate/wallet-shared-components/passport';
import { FadeInDirective } from '@zerlinprivate/wallet-shared-components/tiles';
import { openBrandLink } from '../../../../core/platform/brand-address';
import { BrowserService } from '../../../../core/platform/browser.service';
import { ButtonComponent, type ButtonConfig } from '../../../../core/ui/kit/button.component';
import type { ListItemConfig } from '../../../../core/ui/kit/list/list-item.component';
import { ListComponent } from '../../../../core/ui/kit/list/list.component';
import { SheetComponent, type SheetHeader } from '../../../../core/ui/kit/sheet/sheet.component';
import { tellIfNotOpened } from '../../../../core/ui/tell-if-not-opened';
import type { EventAnswers } from '../../history/passport-history.service';

const looks = {
  accept: {
    text: 'accept',
    color: 'white',
    background: '#000',
    doneText: 'acceptedShort',
    doneColor: 'var(--color-success)',
    doneBackground: 'var(--color-success-tint)',
  },
  refuse: {
    text: 'decline',
    color: 'black',
    background: undefined,
    doneText: 'declinedShort',
    doneColor: 'var(--color-alarm)',
    doneBackground: 'var(--color-alarm-tint)',
  },
};

/** What an issuer tells about an event. While it is pending, the owner accepts or refuses it here. */
@Component({
  selector: 'app-history-details-modal',
  imports: [ButtonComponent, FadeInDirective, ListComponent, PlayerComponent, SheetComponent],
  template: `
    <app-sheet [header]="header()">
      <p class="description">{{ content().description }}</p>
      @for (media of medias(); track $index) {
        @if (media.mediaType === 'picture') {
          <img alt="" [libFadeIn]="media.url!" />
        } @else {
          <lib-player mediaType="youtube" [url]="media.url" />
        }
      }
      <app-list [listItems]="links()" />
      @if (isPending() && answers()) {
        <div class="answers" sheetAction aria-live="polite">
          @for (button of buttons(); track button.answer) {
            <app-button [button]="button.config" (clickEvent)="send(button.answer)" />
          }
        </div>
      }
    </app-sheet>
  `,
  styleUrl: './history.scss',
})
export class HistoryDetailsModalComponent {
  readonly header = input<SheetHeader>();
  readonly zerlinEvent = input.required<ProtocolEventSummary>();
  readonly answers = input<EventAnswers>();

  readonly dialog = new DialogRef();

  private readonly browser = inject(BrowserService);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  protected readonly content = computed(() => eventContent(this.zerlinEvent()));
  protected readonly medias = computed(() =>
    this.content().medias.filter(({ mediaType, url }) => url && (mediaType === 'picture' || mediaType === 'youtube')),
  );
  protected readonly links = computed(() =>
    this.content().externalContents.flatMap(({ title, url }) => (url ? this.linkRow(title || url, url) : [])),
  );
  /** Whether it was pending when the sheet opened. An answer changes the record in place, which no signal notices. */
  protected readonly isPending = computed(() => this.zerlinEvent().pending);

  /** Once an answer is confirmed, its button stands alone and tells so. */
  protected readonly buttons = computed(() => {
    const sent = this.answers()?.answerTo(this.zerlinEvent().zerlinEventId);
    const shown: Answer[] = sent?.isConfirmed ? [sent.answer] : ['accept', 'refuse'];
    return shown.map((answer) => ({ answer, config: this.buttonOf(answer, sent) }));
  });

  protected send(answer: Answer): void {
    void this.dialog.during(async () => this.answers()?.answerEvent(answer, this.zerlinEvent().zerlinEventId));
  }

  private buttonOf(answer: Answer, sent: ReturnType<EventAnswers['answerTo']>): ButtonConfig {
    const { text, color, background, doneText, doneColor, doneBackground } = looks[answer];
    if (sent?.isConfirmed) {
      return {
        title: { text: this.text(`CertificateEvents.${doneText}`), color: doneColor },
        customStyle: { 'background-color': doneBackground },
        actionFinished: true,
      };
    }
    const disabled = !!sent && sent.answer !== answer;
    return {
      title: { text: this.text(`CertificateEvents.${text}`), color },
      customStyle: background && !disabled ? { 'background-color': background } : undefined,
      disabled,
      loading: sent?.answer === answer,
      loadingText: this.text('Loader.fromBlockchain'),
    };
  }

  private linkRow(title: string, url: string): ListItemConfig {
    return {
      icon: { name: 'icon-link', fontSize: 24 },
      title,
      actionIcon: 'link',
      action: () => tellIfNotOpened(this.toaster, openBrandLink(this.browser, url)),
    };
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
