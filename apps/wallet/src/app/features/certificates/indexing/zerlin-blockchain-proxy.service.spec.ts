import { TestBed } from '@angular/core/testing';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeServer, failure } from '../../../../../test/fake-server';
import { address as owner, otherAddress as issuer } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { ZerlinBlockchainProxyService } from './zerlin-blockchain-proxy.service';

let server: FakeServer;
let indexing: ZerlinBlockchainProxyService;
let tokens: unknown[];
/** The networks on which the issuer has an identity, and those of them that can't be read. */
let networks: string[];
let failing: string[];
let status: number;

const token = (tokenId: unknown, network = 'mainnet', from = issuer) => ({ tokenId, network, issuer: from });
const certificates = async () => indexing.withIdentities((await indexing.listOwned('mainnet', owner)).tokens);
const identityReads = (): string[] => server.urls.filter((url) => url.includes('/identity/'));

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockClear().mockReturnValue();
  [tokens, networks, failing, status] = [[], [], [], 500];
  server = new FakeServer();
  server.reply = (url) => {
    if (url.includes('/multichain/')) return tokens;
    const network = /identity\/(\w+)\/0x/.exec(url)?.[1];
    if (!network) return Object.fromEntries(networks.map((name) => [name, {}]));
    return failing.includes(network) ? failure(status) : { name: `on ${network}` };
  };
  indexing = TestBed.configureTestingModule({ providers: [server.provider, provideZerlin()] }).inject(
    ZerlinBlockchainProxyService,
  );
});
afterEach(() => vi.useRealTimers());

it('lists certificates under the checksummed issuer, whose identity it reads once per network', async () => {
  tokens = [token('1', 'norelle', issuer.toLowerCase()), token('2', 'polygon'), token(3, 'norelle')];

  const shown = { identity: { address: issuer, data: { name: 'on polygon' } } };
  expect(await certificates()).toMatchObject(['1', '2', 3].map((certificateId) => ({ certificateId, issuer: shown })));
  expect(server.urls[0]).toBe(`/sandbox/indexing/multichain/mainnet/nft/${owner}/list`);
  expect(identityReads()).toHaveLength(2);
});

it('leaves malformed entries out of the list, with one warning', async () => {
  tokens = [
    null,
    { tokenId: '1', network: 'mainnet' },
    token('../2'),
    token('3', 'moon'),
    token('4', 'mainnet', '..'),
    token('5'),
  ];
  expect(await certificates()).toMatchObject([{ certificateId: '5', network: 'mainnet' }]);
  expect(console.warn).toHaveBeenCalledOnce();
});

it('takes a reply that is no list for a failure, not for an empty wallet', async () => {
  server.reply = () => ({ error: 'Come back later' });

  await expect(certificates()).rejects.toThrow('Unexpected reply');
});

it('lists a certificate whose identity can’t be read, and asks for that identity again', async () => {
  tokens = [token('1')];
  const identity = async () => (await certificates())[0]!.issuer.identity.data;

  failing = ['mainnet'];
  for (const outage of [429, 500]) {
    status = outage;
    expect(await identity()).toBeUndefined();
  }
  status = 404; // the issuer has none
  expect(await identity()).toEqual({});
  failing = [];
  expect(await identity()).toEqual({ name: 'on mainnet' });
});

it('does not take an issuer for nameless while its identity on `polygon` can’t be read', async () => {
  [tokens, failing, status] = [[token('1'), token('2', 'polygon')], ['polygon'], 429];
  const { reply } = server;
  server.reply = (url, request) => (url.includes('/mainnet/0x') ? failure(404) : reply(url, request));
  const identities = async () => (await certificates()).map(({ issuer }) => issuer.identity.data);

  expect(await identities()).toEqual([undefined, undefined]);
  failing = [];
  expect(await identities()).toEqual([{ name: 'on polygon' }, { name: 'on polygon' }]);
});

it('lists a certificate whose issuer has published an identity that would freeze the phone', async () => {
  tokens = [token('1')];
  const listed = server.reply;
  server.reply = (url, request) =>
    url.includes('/identity/') ? { name: 'heavy', values: Array(100_000).fill(0) } : listed(url, request);

  expect((await certificates())[0]!.issuer.identity.data).toBeUndefined();
});

it('shares identities between its reads, and drops them all after 90 seconds', async () => {
  [tokens, networks] = [[token('1')], ['mainnet', 'polygon']];
  await certificates();

  vi.advanceTimersByTime(90_000);
  await indexing.getIdentities(issuer);
  expect(identityReads()).toHaveLength(3); // mainnet, the list of its networks, polygon

  vi.advanceTimersByTime(1);
  await indexing.getIdentities(issuer);
  expect(identityReads()).toHaveLength(6);
});

it('reads an issuer’s identity on each known network, also while one of them fails', async () => {
  [networks, failing] = [['norelle', 'moon', 'polygon'], ['polygon']];

  expect(await indexing.getIdentities(issuer)).toEqual([
    { network: 'norelle', data: { name: 'on norelle' } },
    { network: 'polygon' },
  ]);
});

it('rejects for an issuer without identity, whose address can’t change the path', async () => {
  await expect(indexing.getIdentities('../admin?x')).rejects.toThrow('Identity not found');
  expect(server.urls).toEqual(['/sandbox/indexing/identity/..%2Fadmin%3Fx']);
});

it('lists the messages that are well-formed', async () => {
  const message = { messageId: '7', tokenId: '1', network: 'polygon' };
  tokens = [{ network: 'polygon' }, message];

  expect(await indexing.getMessages('mainnet', owner)).toEqual([message]);
  expect(server.urls).toEqual([`/sandbox/indexing/multichain/mainnet/dmessage/${owner}/list`]);
});

it('still knows the time after a list of events that took minutes', async () => {
  server.headers = () => ({ date: new Date().toUTCString() });
  server.reply = () => new Promise((resolve) => setTimeout(resolve, 25_000, []));
  const list = indexing.getEvents('mainnet', 'smartAssetContract', 'Transfer', {}, 300_000);
  await vi.advanceTimersByTimeAsync(25_000);
  await list;
  expect(serverClock.error).toBeLessThan(2000);
});
