import { Component, ErrorHandler, inject } from '@angular/core';
import { MediaFailureComponent } from './media-failure.component';

/** For the `@error` of a `@defer` block. Only without one would Angular tell the error handler, and only once. */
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
