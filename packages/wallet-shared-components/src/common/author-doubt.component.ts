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
  styleUrl: './author-doubt.component.scss',
})
export class AuthorDoubtComponent {
  protected readonly doubt = inject(AuthorDoubt, { optional: true });
}
