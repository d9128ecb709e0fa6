import { Component, computed, input, type Signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ListItemComponent } from '../../../../core/ui/kit/list/list-item.component';
import { SheetComponent, type SheetHeader } from '../../../../core/ui/kit/sheet/sheet.component';
import type { EventAnswers } from '../../history/passport-history.service';
import type { HistoryRow } from '../rows/history-rows';

/** What happened to a product. It closes with the tapped row, if that has details. */
@Component({
  selector: 'app-history-modal',
  imports: [ListItemComponent, SheetComponent, TranslatePipe],
  template: `
    <app-sheet data-e2e="history-modal" [header]="header()">
      @for (row of rows(); track $index) {
        <app-list-item [item]="row" [isLastItem]="$last" />
        @if (row.warning; as warning) {
          <p class="warning" [class]="warning">{{ 'CertificateEvents.' + warning | translate }}</p>
        }
      } @empty {
        <p class="empty">{{ 'CertificateEvents.noHistory' | translate }}</p>
      }
    </app-sheet>
  `,
  styleUrl: './history.scss',
})
export class HistoryModalComponent {
  readonly header = input<SheetHeader>();
  readonly historyItems = input.required<Signal<readonly HistoryRow[]>>();
  readonly answers = input<EventAnswers>();

  readonly dialog = new DialogRef<HistoryRow>();

  protected readonly rows = computed(() =>
    this.historyItems()().map((row, index) => ({
      ...row,
      e2eTag: `event_item_${index}`,
      badge: { enableBadge: !!row.event?.pending && !this.answers()?.answerTo(row.event.zerlinEventId)?.isConfirmed },
      action: row.event && (() => this.dialog.close(row)),
    })),
  );
}
