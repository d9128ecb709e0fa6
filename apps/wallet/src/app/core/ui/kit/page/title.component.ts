import { Component, input } from '@angular/core';

export const TextAlignment = { LEFT: 'left', CENTER: 'center', RIGHT: 'right' } as const;
export type TextAlignment = (typeof TextAlignment)[keyof typeof TextAlignment];

/** The title of a section or a product. */
@Component({
  selector: 'app-title',
  template: `{{ title() }}`,
  host: { '[style.text-align]': 'textAlignment()', '[style.margin]': 'margin()', '[attr.data-e2e]': 'e2eTag()' },
})
export class TitleComponent {
  readonly title = input.required<string>();
  readonly textAlignment = input<TextAlignment>();
  /** A CSS margin. */
  readonly margin = input('8px 0 4px 0');
  /** Marks the title for tests of the whole app. */
  readonly e2eTag = input('');
}
