import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { siteLine, siteLogo } from './site';
import { WalletErrorModalComponent } from './wallet-error-modal.component';

it.each([
  ['app.example.org', 'app.example.org'],
  ['<b>Bold</b>', '<b>Bold</b>'],
  ['Swap ✓ ✅ ✔️ √', 'Swap'],
  ['knab\u202e\u200b\nnew', 'knab new'],
  [`Cafe${'\u0301'.repeat(50)}`, `Cafe${'\u0301'.repeat(4)}`],
  ['a'.repeat(10_000), `${'a'.repeat(253)}…`],
])('names a site without what could mislead: %j', (given, label) => {
  expect(siteLine(given, true)).toMatchObject({ label, verified: true });
});

it.each(['', ' ', '✓', null, undefined, { name: 'x' }])('shows no site, and no mark, for the name %j', (given) => {
  expect(siteLine(given, true)).toBeUndefined();
});

it.each([
  ['https://example.org/a.png', 'https://example.org/a.png'],
  ['javascript:alert(1)', ''],
  ['data:image/svg+xml,<svg/>', ''],
  ['/logo.png', ''],
  [['https://example.org'], ''],
])('shows a logo only from the web: %j', (address, shown) => {
  expect(siteLogo(address)).toBe(shown);
});

it('shows a name that is a translation key as it is', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en' })] });
  TestBed.inject(TranslateService).setTranslation('en', { Error: 'Failed', Settings: 'Verified' });
  const { view } = await renderInModal(WalletErrorModalComponent, { website: 'Settings', customTitle: 'Error' });
  expect(view.textContent).toMatch(/Failed\s+Settings/);
});
