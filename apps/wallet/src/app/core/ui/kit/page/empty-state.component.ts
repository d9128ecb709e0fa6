import { Component, input } from '@angular/core';

/** What a list shows in place of its rows when there are none. */
@Component({
  selector: 'app-empty-state',
  template: `<img [src]="imageUrl()" alt="" />
    <p>{{ description() }}</p>`,
})
export class EmptyStateComponent {
  readonly imageUrl = input.required<string>();
  readonly description = input.required<string>();
}
