import { Component, ErrorHandler, inject } from '@angular/core';
import { MediaFailureComponent } from './media-failure.component';

/** For the `@error` of a `@defer` block. Angular itself reports a failure only once, and only without an `@error`. */
@Component({
  selector: 'lib-missing-part',
  imports: [MediaFailureComponent],
  template: `<lib-media-failure />`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class MissingPartComponent {
  constructor() {
    inject(ErrorHandler).handleError(new Error('A dynamically imported module is missing'));
  }
}
