import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ImageSourcePipe } from '../pipes/pipes';

/** The owner's buttons, which stay at the top while the passport scrolls. */
@Component({
  selector: 'lib-owner-bar',
  imports: [ImageSourcePipe, TranslatePipe],
  template: `
    <button type="button" (click)="openMessages.emit()">
      <img [src]="'assets/icon/ic_message_white.svg' | imageSrc" [alt]="'Chat.chat' | translate" />
      @if (unread()) {
        <span>{{ unread() }}</span>
      }
    </button>
    <button type="button" [attr.aria-label]="'CertificateInfos.view.more' | translate" (click)="openMenu.emit($event)">
      <svg viewBox="0 0 24 24" aria-hidden="true"><path d="M5 12h.01M12 12h.01M19 12h.01" /></svg>
    </button>
  `,
  styleUrl: './owner-bar.component.scss',
})
export class OwnerBarComponent {
  readonly unread = input<number | null>();
  readonly openMessages = output();
  readonly openMenu = output<Event>();
}
