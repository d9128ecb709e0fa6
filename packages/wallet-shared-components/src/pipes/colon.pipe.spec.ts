import { afterEach, expect, it } from 'vitest';
import { ColonPipe } from './colon.pipe';

afterEach(() => (document.documentElement.lang = 'en'));

it.each([
  ['en-US', 'Last check: '],
  ['fr-FR', 'Last check\u00a0: '],
  ['zh-TW', 'Last check：'],
])('a label in %s is written %j', (language, label) => {
  document.documentElement.lang = language;

  expect(new ColonPipe().transform('Last check')).toBe(label);
});
