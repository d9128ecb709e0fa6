/**
 * The build uses this class in place of Ionic's own (see angular.json), which would add all of `@angular/forms` to the
 * first screen. Ionic's inputs therefore can't be bound to a form: pages that need one use plain `<input>` elements.
 */
export class ValueAccessor {
  handleValueChange(): void {
    // There is no form to tell.
  }

  registerOnChange(): void {
    throw new Error('Ionic’s inputs can’t be bound to a form: use a plain <input>, or their own events');
  }
}

/** Copies the state of the form's control to its element. */
export function setIonicClasses(): void {
  // There is no control.
}
