import type { AbstractControl, ValidationErrors } from '@angular/forms';
import { isAddress } from '@zerlin/zerlinjs/addresses';

export const CustomValidator = {
  /** Validates a wallet address. Reports no error until the user has typed something. */
  publicKeyValidator: (control: AbstractControl): ValidationErrors | null => {
    if (control.pristine) return null;
    control.markAsTouched();
    return isAddress(control.value) ? null : { invalidPublicKey: true };
  },
};
