/*
 * Checks which apps count as verified, by passing a claimed URL and a verification context through
 * `readPeer` and then `verifiedSiteOf`. The list of sites is replaced by a fixed one, so the
 * outcome depends on the table alone.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../../test/zerlin';
import { parseUrl } from '../../../core/helpers/parse-url';
import { readPeer } from './peer';
import { VerifiedSitesService } from './verified-sites.service';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

vi.mock('./clients', () => ({})); // the library would open its store

// Without a third value, the context is valid and its origin agrees with the URL, so these rows
// test the matching of the site. The third value changes the context instead.
it.each([
  ['https://harbour.example', true],
  ['http://harbour.example:8080/exchange?a=b', true],
  ['https://quay.example', true],
  ['https://harbour.example@evil.example', false],
  ['https://evil.example/harbour.example', false],
  ['https://www.harbour.example', false],
  ['https://', false],
  ['', false],
  ['https://harbour.example', false, { validation: 'UNKNOWN', origin: 'https://harbour.example' }],
  ['harbour.example', false, { validation: 'UNKNOWN', origin: 'harbour.example' }],
  ['harbour.example', true, { validation: 'UNKNOWN', origin: 'https://harbour.example' }],
  ['harbour.example', false, { validation: 'UNKNOWN', origin: 'https://evil.example' }],
  ['https://harbour.example', false, { validation: 'INVALID' }],
  ['https://harbour.example', false, { validation: 'VALID', isScam: true }],
] as const)('an app that says it is at %j is verified: %s %j', async (url, verified, known: object = {}) => {
  // The slash in `quay.example/` is ignored when sites are compared. The empty entry must not
  // verify an app whose site can't be read.
  const list = async () => [{ url: 'harbour.example' }, { url: 'quay.example/' }, { url: '' }];
  TestBed.configureTestingModule({
    providers: [provideZerlin(), { provide: VerifiedSitesService, useValue: { list } }],
  });

  const origin = parseUrl(url)?.origin ?? url;
  // `known` is spread last, so that a row can override the defaults.
  const context = { verified: { validation: 'VALID', origin, verifyUrl: '', ...known } } as const;
  const peer = readPeer({ metadata: { name: 'Harbour', url } }, context);
  expect(Boolean(await TestBed.inject(WalletConnectV2Utils).verifiedSiteOf(peer))).toBe(verified);
});
