import { Component, input } from '@angular/core';
import type { Network } from '@zerlin/deployment';

/** The tile of a product. Its list handles the tap. */
@Component({ selector: 'app-nft-card', template: `{{ name() }}` })
export class NFTCardComponent {
  readonly imageUrl = input.required<string>();
  readonly name = input.required<string>();
  readonly network = input.required<Network>();
  /** Claimed, and not transferred yet. */
  readonly isPending = input(false);
}
