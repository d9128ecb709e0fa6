import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ImageSourcePipe } from '../pipes/pipes';

/** The icon of a check: passed, failed or, without an answer, not known. */
@Component({
  selector: 'lib-check-answer',
  imports: [ImageSourcePipe, TranslatePipe],
  template: `
    @if (holds() === undefined) {
      <svg viewBox="0 0 24 24" role="img" [attr.aria-label]="'ProductVerifiedDetails.notChecked' | translate">
        <circle cx="12" cy="12" r="10" fill="none" stroke="currentcolor" stroke-width="1.5" stroke-dasharray="2 3" />
        <path d="M8 12h8" stroke="currentcolor" stroke-width="1.5" stroke-linecap="round" />
      </svg>
    } @else if (holds()) {
      <img
        [src]="'assets/imgs/md-checkmark-circle-outline.svg' | imageSrc"
        [alt]="'ProductVerifiedDetails.passed' | translate"
        draggable="false"
      />
    } @else {
      <img
        [src]="'assets/imgs/ios-close-circle-outline.svg' | imageSrc"
        [alt]="'ProductVerifiedDetails.failed' | translate"
        draggable="false"
      />
    }
  `,
  styles: `
    :host {
      flex: none;
    }

    img,
    svg {
      display: block;
      width: 100%;
      height: 100%;
    }
  `,
})
export class CheckAnswerComponent {
  readonly holds = input<boolean>();
}
