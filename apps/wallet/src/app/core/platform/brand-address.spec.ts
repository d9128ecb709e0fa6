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
  ['https://brand.example/100%/?offer=10%&a=5%2', 'https://brand.example/100%25/?offer=10%25&a=5%252'],
  ['https://brand.example/#/sale-50%', 'https://brand.example/#/sale-50%25'],
  ['//brand.example/care', 'https://brand.example/care'],
  ['tel:+41 22 731', 'tel:+41%2022%20731'],
  ['tel://+41 22 731 00 00', 'tel:+41%2022%20731%2000%2000'],
  ['SMS://+41 79 731?body=Repair 7', 'sms:+41%2079%20731?body=Repair%207'],
  ['sms://open?addresses=+41791,+41792', 'sms://open?addresses=+41791,+41792'],
  ['mailto://care@brand.example?subject=My Corso', 'mailto:care@brand.example?subject=My%20Corso'],
  ['whatsapp://send?phone=+41 79 731&text=50% off', 'whatsapp://send?phone=+41%2079%20731&text=50%25%20off'],
  ['brandapp://Care?for=Corso', 'brandapp://Care?for=Corso'],
  ['brandapp://Leather care/7', 'brandapp://Leather%20care/7'],
  ['https://brand .example/care', undefined],
  ['https://brand%.example', undefined],
  ['brand.example/care', undefined],
  ['/backup-words', undefined],
  ['', undefined],
])('the phone gets %j as %s', (written, address) => {
  expect(brandAddress(written)).toBe(address);
});
