import { Component, input, output } from '@angular/core';
import type { IconConfig } from '../icon.component';

/** A button at the end of the header. */
export interface HeaderActionItem {
  icon: IconConfig;
  /** For screen readers, already translated. */
  label: string;
  action: () => unknown;
}

/** The light header of the lists and the messages. It is fixed: pad the content below it by its height. */
@Component({ selector: 'app-header-alt', template: `<h1>{{ title() }}</h1>` })
export class HeaderAltComponent {
  readonly title = input.required<string>();
  /** The address of a round picture before the title. */
  readonly imageUrl = input<string>();
  readonly showBackButton = input(false);
  readonly actionItem = input<HeaderActionItem>();
  /** The header does not navigate by itself. */
  readonly backButtonClick = output();
}
