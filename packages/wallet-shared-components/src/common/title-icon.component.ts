import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CheckIconComponent } from './check-icon.component';

/** A title with a check mark before it. */
@Component({
  selector: 'app-title-icon',
  imports: [CheckIconComponent, TranslatePipe],
  template: '<app-check-icon [isEnable]="isEnable()" /> {{ text() | translate }}',
  styles: `
    :host {
      display: flex;
      gap: 10px;
      align-items: center;
      font-weight: 800;
    }

    app-check-icon {
      flex: none;
      width: 1.15em;
      height: 1.15em;
    }
  `,
})
export class TitleIconComponent {
  /** A translation key. */
  readonly text = input('');
  readonly isEnable = input(false);
}
