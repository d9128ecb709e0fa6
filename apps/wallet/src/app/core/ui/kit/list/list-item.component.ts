import { NgTemplateOutlet } from '@angular/common';
import { Component, input } from '@angular/core';
import { JazziconComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { CopyIconComponent } from '../copy-icon.component';
import { IconComponent, type IconConfig } from '../icon.component';

export interface ListItemConfig {
  /** Already translated, like all texts. */
  title?: string;
  /** Follows the title on its line. */
  highlightText?: string;
  subtitle?: string;
  icon?: IconConfig;
  /** What the icon says beside the title, for screen readers. */
  iconLabel?: string;
  /** An identicon of the address `data`, in place of the icon. */
  jazzIcon?: { isEnabled: boolean; data?: string };
  /** What the end of the row shows: a chevron, or a button that copies `original`. */
  actionIcon?: 'link' | 'copy' | 'none';
  /** Before the chevron: a number or, without one, a dot. */
  badge?: { count?: number; enableBadge: boolean };
  /** The text that the copy button copies. */
  original?: string;
  disabled?: boolean;
  /** Runs on a tap anywhere on the row. */
  action?: () => unknown;
  /** Marks the row for tests of the whole app. */
  e2eTag?: string;
}

/** One row of a list. */
@Component({
  selector: 'app-list-item',
  imports: [CopyIconComponent, IconComponent, JazziconComponent, NgTemplateOutlet],
  templateUrl: './list-item.component.html',
  styleUrl: './list-item.component.scss',
  host: {
    '[attr.data-e2e]': 'item().e2eTag',
    '[class.disabled]': 'item().disabled',
    '[class.tappable]': 'item().action && !item().disabled',
    '(click)': 'run()',
  },
})
export class ListItemComponent {
  /** Pass a new record to change the row. */
  readonly item = input.required<ListItemConfig>();
  /** The last row of a list has no line below it. */
  readonly isLastItem = input(false);

  protected readonly chevron: IconConfig = {
    name: 'icon-chevron-right',
    fontSize: 24,
    width: '24px',
    backgroundColor: 'transparent',
  };
  protected readonly dot: IconConfig = { ...this.chevron, name: 'icon-notif' };

  protected run(): void {
    if (!this.item().disabled) this.item().action?.();
  }
}
