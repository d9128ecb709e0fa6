import { Component, computed, input } from '@angular/core';
import { piecesOf } from './readable-text';

/** Shows a text that an app sent, whatever its length. Of a long one, the browser lays out only the pieces in sight. */
@Component({
  selector: 'app-request-text',
  template: '@for (piece of pieces(); track $index) {<span>{{ piece }}</span>}',
  styles: `
    :host {
      overflow-wrap: anywhere;
      white-space: pre-wrap;
    }

    span:not(:only-child) {
      display: block;
    }

    /* An iPhone's screen reader has no words for what is not laid out. Each of many table rows can hold a long text. */
    span:nth-child(n + 51),
    :host-context(dd) span:nth-child(n + 2) {
      contain-intrinsic-height: auto 500px;
      content-visibility: auto;
    }
  `,
})
export class RequestTextComponent {
  readonly text = input('');
  protected readonly pieces = computed(() => piecesOf(this.text()));
}
