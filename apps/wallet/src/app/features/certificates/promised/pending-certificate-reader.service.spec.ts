import { TestBed } from '@angular/core/testing';
import { authenticityOf, brandAuthenticityOf } from '@zerlinprivate/wallet-shared-components/display';
import { beforeEach, describe, expect, it } from 'vitest';
import { FakeServer, failure } from '../../../../../test/fake-server';
import { address } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { PendingCertificateReader } from './pending-certificate-reader.service';
import { PendingNftService } from './pending-nft.service';

const methods = {
  createActionZerlinAccessTokenLink: async (url: string, certificateId: unknown) =>
    `${url}&zerlinAccessToken=token-for-${String(certificateId)}`,
};
const content = { data: { name: 'Corso' } };

let server: FakeServer;
let reader: PendingCertificateReader;

beforeEach(() => {
  localStorage.clear();
  server = new FakeServer();
  TestBed.configureTestingModule({
    providers: [server.provider, provideZerlin({ getWalletInstance: async () => ({ methods }) })],
  });
  reader = TestBed.inject(PendingCertificateReader);
});

const sharedBy = (url: string) => ({ network: 'polygon', endpoint: new URL(url) }) as const;
const source = sharedBy('https://brand.example/any/path?label=R%26D%20100%25');

async function read(reply: unknown) {
  server.reply = () => (typeof reply === 'string' ? reply : JSON.stringify(reply));
  return reader.read(source);
}

describe('A shared link', () => {
  it('is asked with a token for no certificate, and then for the transfer by its label', async () => {
    server.reply = () => JSON.stringify({ certificateId: '12', content });
    await reader.read(source);
    await reader.requestTransfer(source);
    await reader.requestTransfer(sharedBy('https://brand.example:8443/any'));

    expect(server.urls).toEqual([
      'https://brand.example/any/path?label=R%26D%20100%25&zerlinAccessToken=token-for-null',
      'https://brand.example/certificate/one2Many/v2/transfer?label=R%26D%20100%25&zerlinAccessToken=token-for-null',
      'https://brand.example:8443/certificate/one2Many/v2/transfer?label=null&zerlinAccessToken=token-for-null',
    ]);
  });

  it('can call nothing genuine, and nobody the owner', async () => {
    const certificate = await read({
      certificateId: 12,
      content: { ...content, isAuthentic: true, isRawAuthentic: true },
      issuer: {
        identity: { address, data: { name: 'Halden & Roe' }, isAuthentic: true, isApproved: true },
        isIdentityAuthentic: true,
        isIdentityVerified: true,
      },
      owner: { address, publicKey: address, isOwner: true },
      addedToPendingAt: 'never',
      events: { all: [] },
    });

    expect(certificate).toMatchObject({ content, issuer: { identity: { address, data: { name: 'Halden & Roe' } } } });
    expect([authenticityOf(certificate), brandAuthenticityOf(certificate.issuer?.identity)]).toEqual([
      'unknown',
      'unknown',
    ]);
    expect(JSON.stringify(certificate)).not.toMatch(/"is(Raw|Identity)?(Authentic|Approved|Verified|Owner)":true/);
    expect(certificate).not.toHaveProperty('addedToPendingAt');
    expect(certificate).not.toHaveProperty('events');
  });

  it.each([
    [{}, { network: 'polygon', isRequestable: true, isTransferred: false }],
    [{ network: 'norelle' }, { network: 'norelle' }],
    [{ network: 'moon' }, { network: 'polygon' }],
    [{ isRequestable: false }, { isRequestable: false, isTransferred: false }],
    [{ inQueueForTransfer: true }, { isRequestable: false, isTransferred: true }],
    [
      { inQueueForTransfer: true, isRequestable: false },
      { isRequestable: false, isTransferred: false },
    ],
    [
      { inQueueForTransfer: 'yes', isRequestable: 0 },
      { isRequestable: true, isTransferred: false },
    ],
    [{ issuer: { identity: { address: '__proto__' } } }, { issuer: undefined }],
  ])('that says %j counts as %j', async (said, result) => {
    expect(await read({ certificateId: 12, content, ...said })).toMatchObject(result);
  });

  it.each([
    ['no JSON', '<html>'],
    ['no object', [12]],
    ['no id', { content }],
    ['an id that is rounded', { certificateId: '9007199254740993', content }],
    ['a path for an id', { certificateId: '12/../13', content }],
    ['no content', { certificateId: 12, content: 'Corso' }],
  ])('that answers with %s gives no certificate', async (_what, reply) => {
    await expect(read(reply)).rejects.toThrow();
  });

  it.each([
    ['a deferred claim keeps its marks, though not for a shared link that names it', true, 'genuine'],
    ['a promise that an older version has stored as forged is unchecked', false, 'unknown'],
  ])('once claimed: %s', async (_what, isAuthentic, authenticity) => {
    const identity = { address, isAuthentic, isApproved: isAuthentic };
    TestBed.inject(PendingNftService).addPendingNft('mainnet', {
      certificateId: 12,
      network: 'polygon',
      content: { ...content, isAuthentic, isRawAuthentic: isAuthentic },
      issuer: { identity, isIdentityAuthentic: isAuthentic, isIdentityVerified: isAuthentic },
    });

    const claimed = await reader.read({ network: 'polygon', certificateId: 12 });
    expect(claimed).toMatchObject({ content, isRequestable: false });
    expect(authenticityOf(claimed)).toBe(authenticity);
    expect(authenticityOf(await read({ certificateId: 12, inQueueForTransfer: true }))).toBe('unknown');
  });

  it('can give no more than the id of a certificate that its brand has transferred', async () => {
    const queued = { certificateId: 12, inQueueForTransfer: true };
    expect(await read(queued)).toMatchObject({ certificateId: 12, network: 'polygon', isTransferred: true });

    TestBed.inject(PendingNftService).addPendingNft('mainnet', await read({ certificateId: 12, content }));
    expect(await read(queued)).toMatchObject({ certificateId: 12, content });
  });

  describe('asked for the transfer', () => {
    const saying =
      (flags: object, certificateId = 12) =>
      () =>
        JSON.stringify({ certificateId, content, ...flags });
    const [free, queued] = [saying({ inQueueForTransfer: false }), saying({ inQueueForTransfer: true }, 13)];
    const loginPage = () => '<html>';

    it.each([
      ['promises it without a flag', saying({}), free, 12],
      ['promises it', saying({ inQueueForTransfer: true, isRequestable: false }), free, 12],
      ['still calls the certificate free', free, free, null],
      ['refuses', () => failure(409, '{}'), free, null],
      ['refuses, and then goes down', () => failure(409, '{}'), () => failure(0), null],
      ['refuses what it has promised before', () => failure(409, '{}'), queued, 13],
      ['promises it, but the reply gets lost', () => failure(0), queued, 13],
      ['promises it, but its gateway fails', () => failure(502, '<html>'), queued, 13],
      ['is hidden by a hotspot for a moment', loginPage, queued, 13],
      ['may be about to promise it', () => failure(0), free, 'unknown'],
      ['is hidden by a hotspot', loginPage, loginPage, 'unknown'],
      ['is down', () => failure(500, '{}'), () => failure(500, '{}'), 'unknown'],
    ])('%s', async (_what, transfer, current, promised) => {
      server.reply = (url) => (url.includes('/transfer') ? transfer() : current());
      const answer = await reader.requestTransfer(source).catch((error: unknown) => {
        expect(String(error)).not.toContain('token');
        return { certificateId: 'unknown' };
      });

      expect(answer?.certificateId ?? null).toBe(promised);
      expect(server.urls.filter((url) => url.includes('/transfer'))).toHaveLength(1);
    });
  });
});
