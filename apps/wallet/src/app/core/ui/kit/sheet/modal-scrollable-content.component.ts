import { Component, input } from '@angular/core';

/** The scrolling part of a sheet. A shadow at its edge tells that there is more. */
@Component({
  selector: 'app-modal-scrollable-content',
  template: '<ng-content />',
  host: { '[style.justify-content]': 'justifyContent()' },
  styles: `
    /* Covers scroll with the content, and hide the shadows at its beginning and end. */
    :host {
      display: flex;
      flex-direction: column;
      overflow-y: auto;
      overscroll-behavior: contain;
      background:
        linear-gradient(var(--color-bg-primary) 30%, transparent) top / 100% 40px no-repeat local,
        linear-gradient(transparent, var(--color-bg-primary) 70%) bottom / 100% 40px no-repeat local,
        radial-gradient(farthest-side at 50% 0, rgb(0 0 0 / 20%), rgb(0 0 0 / 0%)) top / 100% 14px no-repeat scroll,
        radial-gradient(farthest-side at 50% 100%, rgb(0 0 0 / 20%), rgb(0 0 0 / 0%)) bottom / 100% 14px no-repeat
          scroll;
    }
  `,
})
export class ModalScrollableContentComponent {
  /** The CSS property, for the column of the content. */
  readonly justifyContent = input('flex-start');
}
