import { expect, it } from 'vitest';
import { pendingSourceOfRoute, targetOfRoute } from './passport-route';

const owned = { network: 'polygon', certificateId: '12' };

it.each([
  [owned, owned],
  [
    { ...owned, passphrase: 'abc', method: 'proof' },
    { ...owned, passphrase: 'abc', method: 'proof' },
  ],
  [
    { ...owned, passphrase: 'undefined', method: 'view' },
    { ...owned, method: 'view' },
  ],
  [{ certificateIdAndpassphrase: '12,abc,more' }, { network: 'mainnet', certificateId: '12', passphrase: 'abc' }],
  [
    { certificateIdAndpassphrase: '12,', method: 'proof' },
    { network: 'mainnet', certificateId: '12', method: 'proof' },
  ],
  [{ ...owned, network: 'nowhere' }, undefined],
  [{ ...owned, certificateId: '../12' }, undefined],
  [{ network: 'polygon', pendingCertificateIdOrUrl: '12' }, undefined],
])('reads the route %j', (params, target) => {
  expect(targetOfRoute(params)).toEqual(target);
});

it.each([
  ['été.24', 'été.24'],
  ['cœur', 'cœur'],
  ['abc.', 'abc'],
  ['abc.。请查看 1.', 'abc'],
  ['abcค่ะ', 'abc'],
  ['abc،', 'abc'],
  ['abc\u200b', 'abc'], // an invisible space
])('the link "12,%s" has the passphrase %s', (written, passphrase) => {
  expect(targetOfRoute({ certificateIdAndpassphrase: `12,${written}` })?.passphrase).toBe(passphrase);
});

const label = 'https://brand.example/a?label=100%25%20%26';

it.each([
  ['12', { network: 'polygon', certificateId: 12 }],
  [label, { network: 'polygon', endpoint: new URL(label) }],
  ['javascript:alert(1)', undefined],
  ['12a', undefined],
  [undefined, undefined],
])('reads the route of a pending certificate, %s', (pendingCertificateIdOrUrl, source) => {
  expect(pendingSourceOfRoute({ network: 'Polygon', pendingCertificateIdOrUrl })).toEqual(source);
  expect(pendingSourceOfRoute({ network: 'moon', pendingCertificateIdOrUrl })).toBeUndefined();
});
