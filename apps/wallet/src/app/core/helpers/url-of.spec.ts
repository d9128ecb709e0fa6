import { expect, it } from 'vitest';
import { urlOf } from './url-of';

it('keeps a segment from changing the path or adding a query', () => {
  expect(urlOf('/api', 'token', '../a?b#c', 7)).toBe('/api/token/..%2Fa%3Fb%23c/7');
});

it.each(['', '.', '..'])('refuses the segment "%s"', (segment) => {
  expect(() => urlOf('/api', segment, 'list')).toThrow('Invalid path segment');
});
