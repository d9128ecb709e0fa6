import { Component, computed, inject, input, type OnInit } from '@angular/core';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ButtonComponent, type ButtonConfig } from '../../../core/ui/kit/button.component';
import { stillOf, type MediaCarouselItem } from '../../../core/ui/kit/media/media-carousel-item';
import { sheetPicture } from '../../../core/ui/kit/sheet/sheet-icon';
import { SheetComponent, type SheetHeader } from '../../../core/ui/kit/sheet/sheet.component';
import { MessageSenderService } from './message-sender.service';

export interface OptInOutData {
  /** The name of the product. */
  title?: string;
  media?: MediaCarouselItem;
}

/** The sheet in which the owner of a certificate allows or blocks the messages of its issuer. */
@Component({
  selector: 'app-opt-in-out-modal',
  imports: [ButtonComponent, IonToggle, SheetComponent, TranslatePipe],
  providers: [MessageSenderService],
  template: `
    <app-sheet [header]="header()">
      @if (senders.sender(); as sender) {
        <ion-toggle
          #toggle
          color="success"
          [checked]="sender.isAllowed"
          [disabled]="sender.modifying"
          (ionChange)="change(toggle)"
        >
          {{ 'Notification.allowNotifications' | translate }}
        </ion-toggle>
      } @else if (senders.hasFailed()) {
        <p role="alert">{{ 'Generic.checkConnection' | translate }}</p>
        <app-button [button]="retry" (clickEvent)="load()" />
      } @else {
        <div class="skeleton" role="progressbar" [attr.aria-label]="'Loader.loading' | translate"></div>
      }
    </app-sheet>
  `,
  styleUrl: './opt-in-out-modal.component.scss',
})
export class OptInOutModalComponent implements OnInit {
  readonly data = input.required<OptInOutData>();
  readonly certificateId = input.required<string>();
  readonly network = input.required<Network>();

  readonly dialog = new DialogRef();

  protected readonly senders = inject(MessageSenderService);
  protected readonly retry: ButtonConfig = {
    title: { text: inject(TranslateService).instant('Generic.tryAgain') as string },
    customStyle: { 'background-color': 'var(--color-new-grey)' },
  };
  protected readonly header = computed<SheetHeader>(() => {
    const { title, media } = this.data();
    return { title, icon: sheetPicture(stillOf(media)) };
  });

  ngOnInit(): void {
    this.load();
  }

  protected load(): void {
    void this.senders.load(this.certificateId(), this.network());
  }

  protected change(toggle: IonToggle): void {
    void this.dialog.during(() => this.senders.change(this.certificateId(), this.network(), toggle));
  }
}
