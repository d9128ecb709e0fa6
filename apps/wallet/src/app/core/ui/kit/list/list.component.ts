import { Component, input } from '@angular/core';
import { ListItemComponent, type ListItemConfig } from './list-item.component';

/** A titled column of rows. */
@Component({
  selector: 'app-list',
  imports: [ListItemComponent],
  template: `
    @if (title()) {
      <h2>{{ title() }}</h2>
    }
    @for (item of listItems(); track $index) {
      <app-list-item [item]="item" [isLastItem]="$last" />
    }
  `,
})
export class ListComponent {
  readonly title = input<string>();
  readonly listItems = input.required<readonly ListItemConfig[]>();
}
