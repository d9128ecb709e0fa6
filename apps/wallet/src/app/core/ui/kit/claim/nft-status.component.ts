import { Component, computed, input } from '@angular/core';
import type { IconClass } from '@zerlinprivate/zerlin-icons';
import { IconComponent, type IconConfig } from '../icon.component';

export const NftStatusType = { SUCCESS: 'success', ERROR: 'error', UNKNOWN: 'unknown' } as const;
export type NftStatusType = (typeof NftStatusType)[keyof typeof NftStatusType];

export interface NftStatusItem {
  type: NftStatusType;
  icon: IconClass;
  /** Already translated, like the message. */
  label: string;
  message?: string;
}

/** A banner that tells how the user stands to a product. */
@Component({
  selector: 'app-nft-status',
  imports: [IconComponent],
  template: `
    <app-icon [icon]="icon()" />
    <div>
      <p class="label">{{ item().label }}</p>
      @if (item().message) {
        <p>{{ item().message }}</p>
      }
    </div>
  `,
  styleUrl: './nft-status.component.scss',
  host: { '[class]': 'item().type', '[class.with-message]': 'item().message' },
})
export class NftStatusComponent {
  readonly item = input.required<NftStatusItem>();

  protected readonly icon = computed<IconConfig>(() => ({
    name: this.item().icon,
    fontSize: 24,
    color: 'white',
    backgroundColor: 'var(--disc)',
  }));
}
