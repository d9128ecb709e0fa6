import { Component, input } from '@angular/core';

export const TextAlignment = { LEFT: 'left', CENTER: 'center', RIGHT: 'right' } as const;
export type TextAlignment = (typeof TextAlignment)[keyof typeof TextAlignment];

/** The title of a page, a section or a product. */
@Component({
  selector: 'app-title',
  template: `
    @switch (heading()) {
      @case ('h1') {
        <h1>{{ title() }}</h1>
      }
      @case ('h2') {
        <h2>{{ title() }}</h2>
      }
      @default {
        {{ title() }}
      }
    }
  `,
  styles: `
    /* A brand's name can be a novel. */
    :host {
      display: -webkit-box;
      overflow: hidden;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 5;
      color: var(--color-new-ink);
      font: 700 1.25rem/1.4 var(--font-text);
      overflow-wrap: anywhere;
    }

    h1,
    h2 {
      margin: 0;
      font: inherit;
    }
  `,
  host: { '[style.text-align]': 'textAlignment()', '[style.margin]': 'margin()', '[attr.data-e2e]': 'e2eTag()' },
})
export class TitleComponent {
  readonly title = input.required<string>();
  readonly textAlignment = input<TextAlignment>();
  /** A CSS margin. */
  readonly margin = input('8px 0 4px 0');
  /** What it is for screen readers: "none" for a second line under a title. A page has one h1. */
  readonly heading = input<'h1' | 'h2' | 'none'>('h2');
  /** Marks the title for tests of the whole app. */
  readonly e2eTag = input('');
}
