import { expect, it } from 'vitest';
import { partnerAddress } from './partner-address';

it.each([
  ['https://partner.localhost/done?a=1#b', 'https://partner.localhost/done?a=1#b'],
  ['https://partner.localhost\\@evil.example/', 'https://partner.localhost/@evil.example/'],
  ['https://partner.localhost@evil.example/', undefined],
  ['https://partner.localhost.evil.example/', undefined],
  ['https://evil.example/https://partner.localhost', undefined],
  ['https://partner.localhost:8443/', undefined],
  ['http://partner.localhost/', undefined],
  ['javascript://partner.localhost/%0aalert(1)', undefined],
  ['//partner.localhost/', undefined],
  ['/done', undefined],
  ['', undefined],
  [undefined, undefined],
])('%s leads to %s', (address, found) => {
  expect(partnerAddress(address)).toBe(found);
});
