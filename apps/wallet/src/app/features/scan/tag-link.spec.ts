import { expect, it } from 'vitest';
import { linkOfTag } from './tag-link';

it.each([
  [0, 'wc:topic@2', 'wc:topic@2'],
  [2, 'brand.example/é', 'https://www.brand.example/é'],
  [4, ' brand.example/12,abc\r\n', 'https://brand.example/12,abc'],
  [29, 'a', 'file://a'],
  [7, 'a', 'a'],
  [200, 'a', 'a'],
])('reads code %i and %j as %j', (code, rest, link) => {
  expect(linkOfTag([code, ...new TextEncoder().encode(rest)])).toBe(link);
});
