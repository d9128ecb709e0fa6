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
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 4px;
    }

    h2 {
      margin: 0 0 4px 3px;
      color: var(--color-new-muted);
      font: 500 0.875rem/1.43 var(--font-text);
      text-transform: uppercase;
    }
  `,
})
export class ListComponent {
  readonly title = input<string>();
  readonly listItems = input.required<readonly ListItemConfig[]>();
}
