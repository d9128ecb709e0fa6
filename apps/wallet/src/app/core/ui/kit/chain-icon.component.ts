import { Component, ViewEncapsulation, computed, input } from '@angular/core';
import { IconComponent, type IconConfig } from './icon.component';

/** The certificates of these networks carry no badge. */
const withoutBadge = ['zerlintestnet', 'mainnet', 'testnet', 'quomet'];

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
  encapsulation: ViewEncapsulation.None, // the badge's white holds against the icon's own colour
})
export class ChainIconComponent {
  readonly network = input<string | null>();

  protected readonly hasBadge = computed(() => !withoutBadge.includes(this.network() ?? ''));
  protected readonly chain: IconConfig = {
    name: 'icon-polygon',
    fontSize: 20,
    backgroundColor: 'transparent',
    borderRadius: '0px',
  };
}
