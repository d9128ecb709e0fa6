import { expect, it } from 'vitest';
import { withSoundEscapes } from './sound-escapes';

it.each([
  ['/12,abc?discount=20%off&by=No%EBl#100%', '/12,abc?discount=20%25off&by=No%25EBl#100%25'],
  ['/12%2', '/12%252'],
  ['/12%2Cabc%E3%80%82%e8%af%b7?a=100%25&b=%C3%A9%20%F0%9F%98%80', undefined],
  ['%C3%A9%EB%41%80%E3%80', '%C3%A9%25EB%41%2580%25E3%2580'],
])('%s can be decoded, and its correct escapes stay', (address, sound = address) => {
  expect(withSoundEscapes(address)).toBe(sound);
  expect(() => decodeURIComponent(sound)).not.toThrow();
});
