import { afterEach, expect, it } from 'vitest';
import { titleCase } from './title-case';

afterEach(() => (document.documentElement.lang = 'en'));

it.each([
  ['en-US', 'Initial sale by IWC', 'Initial Sale By IWC'],
  ['de', 'Eigentumsnachweis teilen', 'Eigentumsnachweis teilen'],
])('a heading in the language "%s"', (lang, title, heading) => {
  document.documentElement.lang = lang;
  expect(titleCase(title)).toBe(heading);
});
