import { Component, ViewEncapsulation, computed, input } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { chains } from '../../../../config/chain-types';
import { IconComponent, type IconConfig } from './icon.component';

/** The badge of the chain in the corner of a product's card. */
@Component({
  selector: 'app-chain-icon',
  imports: [IconComponent],
  template: `
    @if (badge(); as badge) {
      <app-icon [icon]="badge" />
    }
  `,
  styleUrl: './chain-icon.component.scss',
  encapsulation: ViewEncapsulation.None, // its styles also colour the icon inside
})
export class ChainIconComponent {
  /** Polygon, if it is missing or unknown. */
  readonly network = input<string | null>();

  protected readonly badge = computed((): IconConfig | null => {
    const { badge } = chains[this.network() as Network] ?? chains.polygon;
    return badge && { name: badge, fontSize: 20, backgroundColor: 'transparent', borderRadius: '0px' };
  });
}
