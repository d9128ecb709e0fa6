import { FormControl } from '@angular/forms';
import { expect, it } from 'vitest';
import { CustomValidator } from './custom-validator';

const address = `0x${'aB'.repeat(20)}`;

it.each([
  [address, true],
  [address.slice(1), false],
  [` ${address}`, false],
  [`${address}0`, false],
  [address.replace('a', 'g'), false],
])('takes "%s" for an address: %s', (value, valid) => {
  const control = new FormControl('', { validators: CustomValidator.publicKeyValidator });
  expect(control.valid).toBe(true); // empty input

  control.markAsDirty();
  control.setValue(value);

  expect([control.valid, control.touched]).toEqual([valid, true]);
});
