import { Component, ViewEncapsulation, computed, input } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { chains } from '../../../../config/chain-types';
import { IconComponent, type IconConfig } from './icon.component';

/** The badge of the chain in the corner of a product's card. */
@Component({
  selector: 'app-chain-icon',
  imports: [IconComponent],
  template: `
    @if (hasBadge()) {
      <app-icon [icon]="chain" />
    }
  `,
  styleUrl: './chain-icon.component.scss',
  encapsulation: ViewEncapsulation.None, // its styles also colour the icon inside
})
export class ChainIconComponent {
  /** An unknown one, or none, gets the badge. */
  readonly network = input<string | null>();

  protected readonly hasBadge = computed(() => chains[this.network() as Network]?.hasBadge ?? true);
  protected readonly chain: IconConfig = {
    name: 'icon-polygon',
    fontSize: 20,
    backgroundColor: 'transparent',
    borderRadius: '0px',
  };
}
