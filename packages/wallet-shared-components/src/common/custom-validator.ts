import type { AbstractControl, ValidationErrors } from '@angular/forms';

export const CustomValidator = {
  /** Validates a wallet address. Reports no error until the user has typed something. */
  publicKeyValidator: (control: AbstractControl): ValidationErrors | null => {
    if (control.pristine) return null;
    control.markAsTouched();
    return /^0x[a-fA-F0-9]{40}$/.test(String(control.value)) ? null : { invalidPublicKey: true };
  },
};
