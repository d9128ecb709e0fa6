import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** The "X" under the buttons of a question. Android's back key presses it, too. */
@Component({
  selector: 'app-refusal-cross',
  imports: [TranslatePipe],
  template: `
    <button type="button" class="modal-close back-key" [attr.aria-label]="'ProductVerifiedDetails.close' | translate">
      X
    </button>
  `,
  styles: ':host { display: contents }',
})
export class RefusalCrossComponent {}
