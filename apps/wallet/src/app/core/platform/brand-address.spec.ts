import { expect, it } from 'vitest';
import { brandAddress } from './brand-address';

it.each([
  [
    'https://brand.example/Café à Genève?für=手表',
    'https://brand.example/Caf%C3%A9%20%C3%A0%20Gen%C3%A8ve?f%C3%BCr=%E6%89%8B%E8%A1%A8',
  ],
  ['https://bücher.example', 'https://xn--bcher-kva.example/'],
  [' Https://Brand.example/Care', 'https://brand.example/Care'],
  ['https://brand.example/50%25?a=%C3%A9#top', 'https://brand.example/50%25?a=%C3%A9#top'],
  ['https://brand.example/?utm_campaign=Corso|2026', 'https://brand.example/?utm_campaign=Corso%7C2026'],
  ['//brand.example/care', 'https://brand.example/care'],
  ['tel:+41 22 731', 'tel:+41%2022%20731'],
  ['brandapp://Care?for=Corso', 'brandapp://Care?for=Corso'],
  ['brand.example/care', undefined],
  ['/backup-words', undefined],
  ['', undefined],
])('the phone gets %j as %s', (written, address) => {
  expect(brandAddress(written)).toBe(address);
});
