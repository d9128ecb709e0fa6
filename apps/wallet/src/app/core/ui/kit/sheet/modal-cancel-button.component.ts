import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { IconComponent, type IconConfig } from '../icon.component';

/** The button that closes a sheet. Whoever holds it handles the click. */
@Component({
  selector: 'app-modal-cancel-button',
  imports: [IconComponent, TranslatePipe],
  template: `
    <button type="button" [attr.aria-label]="'ProductVerifiedDetails.close' | translate">
      <app-icon [icon]="icon" />
    </button>
  `,
  styles: `
    button {
      padding: 0;
      border-radius: 16px;
      background: none;
    }
  `,
})
export class ModalCancelButtonComponent {
  protected readonly icon: IconConfig = {
    name: 'icon-cancel',
    fontSize: 32,
    width: '48px',
    height: '48px',
    borderRadius: '16px',
    color: 'black',
    backgroundColor: 'var(--color-new-grey)',
  };
}
