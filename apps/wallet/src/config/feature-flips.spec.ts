import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { unusedSettings } from '../../../../packages/deployment/src/settings';
import { edition } from '../environments/edition';

const isOn = (flip: string): boolean => edition.featureFlips.find(({ name }) => name === flip)!.activated;

it('the web page first draws the look of the passport that follows, for visitors without flips of their own', () => {
  const page = readFileSync(join(import.meta.dirname, '../index.web.html'), 'utf8');

  expect(page.includes('<div id="first-picture" class="redesigned"')).toBe(isOn('newProductDetail'));
});

it.each([
  ['hubspotContact', 'CONTACT_FORM_ACCOUNT'],
  ['resell', 'RESELLER_ADDRESS'],
  ['zozid', 'IMAGE_RECOGNITION_PRODUCT'],
])('a build asks for the settings of %s if that is switched on', (flip, setting) => {
  expect(isOn(flip) && setting in unusedSettings, `Take ${setting} out of unusedSettings`).toBe(false);
});
