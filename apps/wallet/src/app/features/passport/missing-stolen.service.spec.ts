import { TestBed } from '@angular/core/testing';
import { lastValueFrom } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { BrowserService } from '../../core/platform/browser.service';
import { MissingStolenService } from './missing-stolen.service';

afterEach(() => vi.useRealTimers());

const openBrowser = vi.fn(async (_url: string) => undefined);

function serviceWith(getWalletInstance: (network: string) => Promise<unknown>): MissingStolenService {
  openBrowser.mockClear();
  const browser = { provide: BrowserService, useValue: { openBrowser } };
  TestBed.configureTestingModule({ providers: [provideZerlin({ getWalletInstance }), browser] });
  return TestBed.inject(MissingStolenService);
}

it.each([
  ['answers', async () => false, { isMissing: true, isStolen: false }],
  ['fails', () => Promise.reject(new Error('no node')), undefined],
  ['is silent', () => new Promise(() => undefined), undefined],
  ['has no contract for them', undefined, { isMissing: false, isStolen: false }],
])('gives the flags of the certificate’s network, and no false "not stolen", when the chain %s', async (...row) => {
  const [, isStolen, status] = row;
  vi.useFakeTimers();
  const service = serviceWith(async (network) => ({
    contracts: { lostContract: isStolen && {} },
    methods: { isMissing: async (id: string) => network === 'norelle' && id === '7', isStolen },
  }));

  const flags = lastValueFrom(service.isLostOrStolen('7', 'norelle')).catch(() => undefined);
  await vi.runAllTimersAsync();

  expect(await flags).toEqual(status);
});

const url = 'https://brand.test/missing';
const address = '0xshop';

it.each([
  ['a loss', true, { provider: { url, address } }, [address], [`${url}?7`]],
  ['a find', false, { provider: { url, address } }, [], [`${url}/unmissing?7`]],
  ['a find, with a final slash', false, { provider: { url: `${url}/` } }, [], [`${url}/unmissing?7`]],
  ['a find, to an address between blanks', false, { provider: { url: ` ${url} ` } }, [], [`${url}/unmissing?7`]],
  ['a loss that has nobody to whitelist', true, { provider: { url } }, [], [`${url}?7`]],
  ['a loss under a tampered identity', true, { provider: { url, address }, isAuthentic: false }, [], []],
  ['a loss under an unapproved identity', true, { provider: { url, address }, isApproved: false }, [], []],
  ['a loss, to no web page', true, { provider: { url: 'shop://missing', address } }, [], []],
  ['a loss, to a brand without such a service', true, {}, [], []],
])('tells the brand’s service of %s', async (_what, isLost, brand, whitelisted, opened) => {
  const { provider, ...flags } = brand as { provider?: object; isAuthentic?: boolean };
  const providers = provider && [
    { type: 'other', url },
    { type: 'missing', ...provider },
    { type: 'missing', url: 'x' },
  ];
  const addAddressToWhitelist = vi.fn((_id: string, _address: string) => ({ send: async () => undefined }));
  const service = serviceWith(async () => ({
    contracts: { userActionContract: { methods: { addAddressToWhitelist } } },
    methods: {
      getCertificate: async () => ({
        issuer: { identity: { data: { providers }, isAuthentic: true, isApproved: true, ...flags } },
      }),
      createAuthURL: async (page: { url: string; certificateId: string }) => `${page.url}?${page.certificateId}`,
    },
  }));

  await service.openLostOrStollenIfNeeded('7', isLost, 'norelle');

  expect(addAddressToWhitelist.mock.calls.map(([, address]) => address)).toEqual(whitelisted);
  expect(openBrowser.mock.calls.flat()).toEqual(opened);
});
