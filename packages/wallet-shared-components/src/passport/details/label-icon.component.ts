import { Component, input, linkedSignal } from '@angular/core';
import { onReconnection } from '../../common/reconnections';

/** The icon of a label or hallmark. Its name stands in when the icon is missing. */
@Component({
  selector: 'lib-label-icon',
  template: `
    @if (hasIcon()) {
      <img [src]="icon()" [alt]="name()" (error)="hasIcon.set(false)" />
    } @else {
      <span>{{ name() }}</span>
    }
  `,
  styleUrl: './label-icon.component.scss',
})
export class LabelIconComponent {
  readonly icon = input.required<string>();
  readonly name = input.required<string>();

  protected readonly hasIcon = linkedSignal(() => !!this.icon());

  constructor() {
    onReconnection(() => this.hasIcon.set(!!this.icon()));
  }
}
