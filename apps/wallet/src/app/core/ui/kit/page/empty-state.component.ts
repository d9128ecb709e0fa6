import { Component, input } from '@angular/core';

/** What a list shows in place of its rows when there are none. */
@Component({
  selector: 'app-empty-state',
  template: `
    <div><img alt="" [src]="imageUrl()" /></div>
    <p>{{ description() }}</p>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 16px;
      align-items: center;
      text-align: center;
    }

    div {
      display: grid;
      place-items: center;
      width: 245px;
      max-width: 100%;
      aspect-ratio: 1;
      overflow: hidden;
      border-radius: 120px;
      background: var(--color-tint); /* as in the pictures */
    }

    img {
      max-width: 100%;
    }

    p {
      margin: 0;
      color: var(--color-new-ink);
      font: 600 1rem/1.375 var(--font-text);
      text-wrap: balance;
    }
  `,
})
export class EmptyStateComponent {
  readonly imageUrl = input.required<string>();
  /** Already translated. */
  readonly description = input.required<string>();
}
