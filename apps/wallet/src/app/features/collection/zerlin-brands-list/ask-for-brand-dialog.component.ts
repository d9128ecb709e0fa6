import { Component, signal } from '@angular/core';
import { AskForBrandFormComponent } from './ask-for-brand-form.component';
import { AskForBrandSuccessComponent } from './ask-for-brand-success.component';

/** Asks which brand the user misses, and then thanks them. */
@Component({
  selector: 'app-ask-for-brand-dialog',
  imports: [AskForBrandFormComponent, AskForBrandSuccessComponent],
  template: `
    <div aria-live="polite">
      @if (brandName(); as name) {
        <app-ask-for-brand-success [brandName]="name" />
      } @else {
        <app-ask-for-brand-form (saved)="brandName.set($event)" />
      }
    </div>
  `,
})
export class AskForBrandDialogComponent {
  protected readonly brandName = signal('');
}
