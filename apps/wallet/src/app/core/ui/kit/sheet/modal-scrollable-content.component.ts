import { Component, input } from '@angular/core';

/** The scrolling body of a sheet. A swipe that starts here scrolls, and does not close the sheet. */
@Component({
  selector: 'app-modal-scrollable-content',
  template: '<ng-content />',
  host: { '[style.justify-content]': 'justifyContent()' },
})
export class ModalScrollableContentComponent {
  /** The CSS property, for the column of the content. */
  readonly justifyContent = input('flex-start');
}
