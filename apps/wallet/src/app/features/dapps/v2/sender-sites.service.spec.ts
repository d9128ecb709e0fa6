import { generateKeyPairSync, sign } from 'node:crypto';
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { FakeServer, failure } from '../../../../../test/fake-server';
import { SenderSites } from './sender-sites.service';

const own = generateKeyPairSync('ec', { namedCurve: 'P-256' });
const forger = generateKeyPairSync('ec', { namedCurve: 'P-256' });
const origin = 'https://harbour.example';
const soon = Date.now() / 1000 + 60;

function tokenOf(claims: object, { privateKey: key } = own): string {
  const all = { id: 'message', exp: soon, origin, isScam: null, isVerified: true, ...claims };
  const signed = [{ alg: 'ES256' }, all].map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'));
  const signature = sign('sha256', Buffer.from(signed.join('.')), { key, dsaEncoding: 'ieee-p1363' });
  return [...signed, signature.toString('base64url')].join('.');
}

function setUp() {
  const server = new FakeServer();
  server.reply = () => ({ publicKey: own.publicKey.export({ format: 'jwk' }) });
  TestBed.configureTestingModule({ providers: [provideHttpClient(), server.provider] });
  const { resolve } = TestBed.inject(SenderSites);
  return { server, siteOf: (attestationId?: string) => resolve({ attestationId, encryptedId: 'message' }) };
}

it.each([
  ['its token', tokenOf({}), { origin, isScam: false }],
  ['its token, which warns of it', tokenOf({ isScam: true }), { origin, isScam: true }],
  ['no token', undefined, undefined],
  ['a hash in place of a token', '5e'.repeat(32), undefined],
  ['the token of another message', tokenOf({ id: 'another' }), undefined],
  ['an old token', tokenOf({ exp: soon - 120 }), undefined],
  ['a token of its own', tokenOf({}, forger), undefined],
])('reads the site of a message with %s', async (_, token, site) => {
  const found = await setUp().siteOf(token);
  if (site) expect(found).toMatchObject(site);
  else expect(found).toBeUndefined();
});

it('asks for the key once, also a server that is down', async () => {
  const { server, siteOf } = setUp();
  server.reply = () => failure(503);
  for (let messages = 1; messages <= 3; messages++) await expect(siteOf(tokenOf({}))).rejects.toBeDefined();
  expect(server.requests).toHaveLength(1);
});
