import { expect, it } from 'vitest';
import { maskAccounts, maskSecrets } from './mask-secrets';

const key = '5e'.repeat(32);

it.each([
  ['https://norelle.example/12,open-sesame', 'https://norelle.example/12,***'],
  ['https://norelle.example/proof/12,a%2Fb?s=1', 'https://norelle.example/proof/12,***?s=1'],
  ['https://norelle.example/12,enc:U2Fsd/GVkX1+a==', 'https://norelle.example/12,***'],
  ['/go?link=https%3A%2F%2Fnorelle.example%2F12%2Copen&a=1', '/go?link=https%3A%2F%2Fnorelle.example%2F12%2C***&a=1'],
  ['/tab/brand-list/product-detail/mainnet/12/open%20it/proof', '/tab/brand-list/product-detail/mainnet/12/***/proof'],
  ['{"url":"/import-custodial-mnemonic?jwt=a.b.c&x=1"}', '{"url":"/import-custodial-mnemonic?jwt=***&x=1"}'],
  ['/go?link=%2Fexport%3Fjwt%3Da.b%26x', '/go?link=%2Fexport%3Fjwt%3D***'],
  [`wc:7f6e@2?relay-protocol=irn&symKey=${key}`, 'wc:***@2?relay-protocol=irn&symKey=***'],
  [`wc://8a5e5bdc-a0e4@1?bridge=x&key=${key}`, 'wc://***@1?bridge=x&key=***'],
  [`/wc?uri=wc%3A%2F%2F7f6e%401%3Fbridge%3Dx`, '/wc?uri=wc%3A%2F%2F***%401%3Fbridge%3Dx'],
  [`/wc?uri=wc%3A7f6e%401%3Fbridge%3Dx%26key%3D${key}`, '/wc?uri=wc%3A***%401%3Fbridge%3Dx%26key%3D***'],
  [
    `/go?a=%252Fwc%253Furi%253Dwc%253A7f6e%25402%253FsymKey%253D${key}`,
    '/go?a=%252Fwc%253Furi%253Dwc%253A***%25402%253FsymKey%253D***',
  ],
  [
    'https://maker.example/wc?requestId=1759&sessionTopic=7f6e',
    'https://maker.example/wc?requestId=1759&sessionTopic=***',
  ],
  ['/go?a=%2Fwc%3FrequestId%3D1759%26sessionTopic%3D7f6e', '/go?a=%2Fwc%3FrequestId%3D1759%26sessionTopic%3D***'],
  ['https://brand.example/?zerlinAccessToken=a.b.c&x=1', 'https://brand.example/?zerlinAccessToken=***&x=1'],
  ['/go?link=%2Fa%3FzerlinAccessToken%3Da.b.c&x=1', '/go?link=%2Fa%3FzerlinAccessToken%3D***&x=1'],
  ['https://badges.example/claim/k3y9qz?x=1', 'https://badges.example/claim/***?x=1'],
  ['/go?link=https%3A%2F%2Fbadges.example%2Fclaim%2Fk3y9qz', '/go?link=https%3A%2F%2Fbadges.example%2Fclaim%2F***'],
  ['/badges/actions/claim-qr?qr_hash=k3y9qz', '/badges/actions/claim-qr?qr_hash=***'],
  ['/tab/brand-list/poap-detail/qr-hash/k3y9qz', '/tab/brand-list/poap-detail/qr-hash/***'],
  [
    `/room?mivex_authorizations=%5B%22a.b.c%22%5D&mivex_proxyWalletPK=0x${key}`,
    '/room?mivex_authorizations=***&mivex_proxyWalletPK=***',
  ],
  ['{"url":"/room?mivex_authorizations=[\\"a.b\\",\\"c.d\\"]"}', '{"url":"/room?mivex_authorizations=***"}'],
  [
    '/go?a=%252Fclaim%252Fk3y&b=%253FzerlinAccessToken%253Da.b',
    '/go?a=%252Fclaim%252F***&b=%253FzerlinAccessToken%253D***',
  ],
  ['https://chat.example/services/T01234567/B01234567/a1b2c3', 'https://chat.example/services/T01234567/B01234567/***'],
])('masks %s', (text, masked) => {
  expect(maskSecrets(text)).toBe(masked);
});

it.each(['https://maker.example/faq?key=1&a=2,3', '/tab/brand-list', 'com.zerlin.wallet://item/42'])(
  'leaves %s as it is',
  (text) => {
    expect(maskSecrets(text)).toBe(text);
  },
);

it('masks the address of an account, and no hash', () => {
  const [account, hash] = [`0x${'aB'.repeat(20)}`, `0x${'ab'.repeat(32)}`];

  expect(maskAccounts(`{"url":"/list?owner=${account}&tx=${hash}"}`)).toBe(`{"url":"/list?owner=0x***&tx=${hash}"}`);
});
