import { Component, input, output } from '@angular/core';

export interface ProductHeaderConfig {
  /** The brand's name. */
  title?: string;
  /** The address of its square logo. */
  img?: string;
}

/** The dark header of a passport: the way back, and its brand. */
@Component({ selector: 'app-header', template: `{{ header().title }}` })
export class HeaderComponent {
  readonly header = input.required<ProductHeaderConfig>();
  /** The web edition has no way back. */
  readonly isWeb = input(false);
  /** A tap on the brand. */
  readonly headerClick = output();
}
