import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { websiteOf as firstVersion } from '../v1/website-of';
import { websiteOf as secondVersion } from '../v2/peer';
import { siteLine, siteLogo, siteName } from './site';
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

it.each([
  '',
  ' ',
  '✓',
  '✅',
  '!?',
  '—',
  '🇨🇭🏻',
  '\u3164\u2800',
  '\u200b\ue000',
  '\u0301',
  'ーʹ',
  '𓂀',
  `${'.'.repeat(300)}x`,
  null,
  { name: 'x' },
])('takes the next name for one that can’t be read: %j', (name) => {
  expect(siteName(name, 'harbour.test')).toBe('harbour.test');
  expect(siteLine(name, true)).toEqual({ label: 'WalletConnect.unknownApp', verified: false });
});

it.each(['港', 'متجر', 'Гавань', 'हार्बर', '항구', 'ハーバー', '1', '٣', '✅ X'])('keeps the name %j', (name) => {
  expect(siteName(name, 'harbour.test')).toBe(name.replace('✅ ', ''));
});

it.each([
  ['https://app.harbour.test:8080/login', 'app.harbour.test'],
  ['https://münze.test', 'xn--mnze-0ra.test'], // not a look-alike
  ['http://10.0.0.7', '10.0.0.7'],
  ['https://-', ''],
  ['https://[::]', ''],
  ['zerlin://%E2%9C%85', ''],
  ['harbour', ''],
  ['', ''],
])('names an app without a name by its host: %s', (url, host) => {
  const app = { name: '✅', url };
  expect([firstVersion({ ...app, icons: [], description: '' }), secondVersion(app)]).toEqual([host, host]);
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

it.each([
  ['Settings', 'Settings'],
  ['✅', 'Unknown app'],
])('translates no name, even if it is the key of a text: %s', async (website, shown) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en' })] });
  const texts = { Error: 'Failed', Settings: 'Verified', WalletConnect: { unknownApp: 'Unknown app' } };
  TestBed.inject(TranslateService).setTranslation('en', texts);
  const { view } = await renderInModal(WalletErrorModalComponent, { website, customTitle: 'Error' });
  expect(view.textContent).toMatch(new RegExp(`Failed\\s+${shown}`));
});
