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
  styles: `
    @use './look';

    :host {
      position: absolute;
      top: calc(10px + var(--ion-safe-area-top, 0px));
      right: 12px;
      z-index: 1;
      display: flex;
      gap: 6px;
    }

    button {
      @include look.plain-button;
      @include look.over-picture;

      position: relative;
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      border-radius: 50%;
    }

    img,
    svg {
      @include look.line-icon(22px);

      stroke-width: 3.2;
    }

    span {
      @include look.count-badge;
    }
  `,
})
export class OwnerBarComponent {
  readonly unread = input<number | null>();
  readonly openMessages = output();
  readonly openMenu = output<Event>();
}
