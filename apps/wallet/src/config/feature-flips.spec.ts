import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { edition } from '../environments/edition';

it('the web page first draws the look of the passport that follows, for visitors without flips of their own', () => {
  const page = readFileSync(join(import.meta.dirname, '../index.web.html'), 'utf8');
  const redesign = edition.featureFlips.find(({ name }) => name === 'newProductDetail')!;

  expect(page.includes('<div id="first-picture" class="redesigned"')).toBe(redesign.activated);
});
