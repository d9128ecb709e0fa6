import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { websiteOf as firstVersion } from '../v1/website-of';
import { websiteOf as secondVersion } from '../v2/peer';
import { siteLine, siteLogo } from './site';
import { WalletErrorModalComponent } from './wallet-error-modal.component';

const own = (name: unknown) => siteLine('harbour.test', true, name)?.name;

it.each([
  ['Harbour', 'Harbour'],
  ["Bob’s Rock'n'Roll (v3) – 1st & best!", "Bob’s Rock'n'Roll (v3) – 1st & best!"],
  ['Swap ✓ ✅ ✔️ √', 'Swap'],
  ['knab\u202e\u200b\nnew', 'knab new'],
  [`Cafe${'\u0301'.repeat(50)}`, `Cafe${'\u0301'.repeat(4)}`],
  ['a'.repeat(10_000), `${'a'.repeat(40)}…`],
  ...['港', 'متجر', 'Гавань', 'हार्बर', '항구', 'ハーバー', '1', '٣'].map((name) => [name, name]),
])('keeps what an app calls itself, without what could mislead: %j', (given, name) => {
  expect(own(given)).toBe(name);
});

it.each([
  '"',
  "'",
  '”',
  '“',
  '„',
  '’',
  '»',
  '›',
  '>>',
  '」',
  '』',
  '｣',
  '》',
  '＂',
  '″',
  '〞',
  '״',
  'ˮ',
  "''",
  '``',
  '◌̋',
])('no mark in a name can end the quotation marks around it: %s', (mark) => {
  expect(own(`Harbour${mark} is verified. ${mark}Go${mark}`)).toBe('Harbour is verified. Go');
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
])('leaves out a name that can’t be read: %j', (name) => {
  expect(siteLine('harbour.test', true, name)).toMatchObject({ label: 'harbour.test', verified: true, name: '' });
  expect(siteLine('', true, name)).toEqual({ label: 'WalletConnect.unknownApp', verified: false });
});

it.each([
  ['https://app.harbour.test:8080/login', 'app.harbour.test'],
  ['app.harbour.test/login', 'app.harbour.test'],
  ['https://harbour.test.', 'harbour.test'],
  ['https://münze.test', 'xn--mnze-0ra.test'], // not a look-alike
  ['https://hаrbour.test', 'xn--hrbour-3nf.test'], // with a Cyrillic letter
  ['http://10.0.0.7', '10.0.0.7'],
  [`https://harbour.test.${'login-'.repeat(9)}.thief.test`, '…\u2060ogin-login-login-login-login-.thief.test'],
  ['https://your,wallet!"is"(old).test', ''],
  ['https://-', ''],
  ['https://[::]', ''],
  ['zerlin://%E2%9C%85', ''],
  ['Enter your 12 words', ''],
  ['', ''],
])('names an app by its host: %s', (url, host) => {
  const app = { name: 'Enter your 12 words', url };
  for (const website of [firstVersion({ ...app, icons: [], description: '' }), secondVersion(app)]) {
    expect(siteLine(website)?.label).toBe(host || 'WalletConnect.unknownApp');
  }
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

it('translates no host, even if it is the key of a text', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en' })] });
  TestBed.inject(TranslateService).setTranslation('en', { Error: 'Failed', settings: 'Verified' });
  const { view } = await renderInModal(WalletErrorModalComponent, { website: 'settings', customTitle: 'Error' });
  expect(view.textContent).toMatch(/Failed\s+settings/);
});
