import type { AbstractControl, ValidationErrors } from '@angular/forms';

export const CustomValidator = {
  /** Accepts a wallet address. Says nothing until the user has written something, and then at once. */
  publicKeyValidator: (control: AbstractControl): ValidationErrors | null => {
    if (control.pristine) return null;
    control.markAsTouched();
    return /^0x[a-fA-F0-9]{40}$/.test(String(control.value)) ? null : { invalidPublicKey: true };
  },
};
