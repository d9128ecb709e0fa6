/**
 * Takes the place of the class in the build by which Ionic's inputs work with `@angular/forms`. That would add the whole
 * package to the first screen. Pages that use it bind it to plain `<input>` elements.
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
