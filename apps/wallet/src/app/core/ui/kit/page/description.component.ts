import { Component, input } from '@angular/core';
import type { IconConfig } from '../icon.component';
import type { ListItemConfig } from '../list/list-item.component';

export interface DescriptionHeader {
  title: string;
  /** Its picture is shown above the title. */
  icon?: IconConfig;
}

/** The beginning of a long text. A tap opens the whole text in a sheet, with the rows. */
@Component({ selector: 'app-description', template: `{{ text() }}` })
export class DescriptionComponent {
  /** May hold a brand's markup. */
  readonly text = input<string | null>();
  readonly modalHeader = input<DescriptionHeader>();
  readonly propertiesItems = input<readonly ListItemConfig[]>([]);
}
