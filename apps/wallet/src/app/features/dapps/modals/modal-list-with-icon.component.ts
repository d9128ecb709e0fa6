import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { IconComponent, type IconConfig } from '../../../core/ui/kit/icon.component';

export interface ModalListItem {
  /** The address of a picture, or a glyph. */
  icon: string | IconConfig;
  /** A translation key or the text itself. */
  label: string;
}

/** A list of rows, each with an icon on a round disc. */
@Component({
  selector: 'app-modal-list-with-icon',
  imports: [IconComponent, TranslatePipe],
  templateUrl: './modal-list-with-icon.component.html',
  styleUrl: './modal-list-with-icon.component.scss',
})
export class ModalListWithIconComponent {
  readonly data = input<readonly ModalListItem[]>([]);
  /** Draws a line under the last row too. */
  readonly borderOnAllItems = input(false);

  protected usesIconComponent(item: ModalListItem): item is ModalListItem & { icon: IconConfig } {
    return typeof item.icon !== 'string';
  }
}
