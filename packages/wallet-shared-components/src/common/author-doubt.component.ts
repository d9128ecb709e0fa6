import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { AuthorDoubt } from './author-doubt';

/**
 * Says that the author of what stands below it is not known to be genuine. Empty if there is no doubt. Screen readers say
 * it at once: they start at the dialog's heading, which stands below it.
 */
@Component({
  selector: 'lib-author-doubt',
  imports: [TranslatePipe],
  template: `
    @if (doubt?.(); as doubt) {
      <p role="alert" [class]="doubt.verdict">{{ doubt.text | translate }}</p>
    }
  `,
  styles: `
    :host {
      position: sticky;
      top: 0;
      z-index: 3;
      display: block;
      flex: none;
    }

    :host(:empty) {
      display: none; /* a flex container would leave a gap for it */
    }

    p {
      width: fit-content;
      margin: 0 auto;
      padding: 4px 12px;
      border-radius: 14px;
      background: #ededf0;
      color: #5f6063;
      font-size: min(0.875rem, 5vw);
      line-height: 1.4;
      text-align: center;
      overflow-wrap: anywhere;

      &.notGenuine {
        background: #ffdcd4;
        color: #b80f33;
      }
    }
  `,
})
export class AuthorDoubtComponent {
  protected readonly doubt = inject(AuthorDoubt, { optional: true });
}
