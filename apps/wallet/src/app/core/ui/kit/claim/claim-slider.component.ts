import { Component, input, output } from '@angular/core';

export interface ClaimSliderLoading {
  isLoading: boolean;
  /** Already translated. */
  label: string;
}

/** Slide to claim. It claims nothing itself. */
@Component({
  selector: 'claim-slider',
  template: `<button type="button" (click)="onSwipeComplete.emit(true)">{{ loading()?.label }}</button>`,
})
export class ClaimSliderComponent {
  readonly loading = input<ClaimSliderLoading>();
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that hosts bind
  readonly onSwipeComplete = output<boolean>();
}
