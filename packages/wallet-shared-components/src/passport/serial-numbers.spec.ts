import { expect, it } from 'vitest';
import { labelledSerialNumbers } from './serial-numbers';

it.each([
  [undefined, ['caseNumber']],
  ['redesign', ['caseNumber', 'vin']],
] as const)('shows the known kinds of numbers, and a vehicle’s only in the redesigned look (%s)', (look, shown) => {
  const serialNumber = ['casenumber', 'vin', 'regular'].map((type) => ({ type, value: '1' }));
  const labels = labelledSerialNumbers({ serialNumber }, look).map(({ label }) => label);
  expect(labels).toEqual(shown.map((name) => `CertificateInfos.${name}`));
});
