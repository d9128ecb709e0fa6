import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { close } from 'ionicons/icons';
import { DialogRef } from '../common/dialog-ref';

/** A modal's heading and its close button. They stay in sight while the modal scrolls. */
@Component({
  selector: 'lib-modal-header',
  imports: [IonIcon, TranslatePipe],
  host: { '[class.over-content]': 'isForScreenReader()' },
  template: `
    <div class="texts">
      @if (heading()) {
        <h2 [class.long]="heading().length > 32">{{ heading() }}</h2>
      }
      @if (subtitle()) {
        <p>{{ subtitle() }}</p>
      }
    </div>
    <button
      type="button"
      [attr.aria-label]="'ProductVerifiedDetails.close' | translate"
      (click)="dialog.close(answer())"
    >
      <ion-icon [icon]="icons.close" aria-hidden="true" />
    </button>
  `,
  styleUrl: './modal-header.component.scss',
})
export class ModalHeaderComponent {
  readonly heading = input.required<string>();
  readonly subtitle = input<string>();
  /** What the modal answers when it is closed here. */
  readonly answer = input<unknown>();
  /** Hides the heading, and leaves its place to the modal's content. */
  readonly isForScreenReader = input(false);

  protected readonly dialog = new DialogRef<unknown>();
  protected readonly icons = { close };
}
