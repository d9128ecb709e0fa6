import { Component } from '@angular/core';
import { IconComponent, type IconConfig } from '../../../core/ui/kit/icon.component';

/** Warns of what a request can do that its own text doesn't tell. */
@Component({
  selector: 'app-request-notice',
  imports: [IconComponent],
  template: '<app-icon [icon]="warning" /><p><ng-content /></p>',
  styles: `
    :host {
      display: flex;
      gap: 12px;
      align-items: center;
      padding: 16px 0;
      font-weight: 600;
    }

    p {
      margin: 0;
    }
  `,
})
export class RequestNoticeComponent {
  protected readonly warning: IconConfig = { name: 'icon-warning-light', backgroundColor: 'transparent', fontSize: 24 };
}
