import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Interruptions } from '@zerlinprivate/wallet-shared-components/frame';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { FakeServer, failure } from '../../../../test/fake-server';
import { address, otherAddress } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { PoapService } from './poap.service';

const badge = (tokenId: string) => ({ tokenId, event: { id: 1, name: 'Open day' } });
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const after = (ms: number, reply: unknown) => new Promise((resolve) => setTimeout(resolve, ms, reply));

let server: FakeServer;
let dialogs: FakeDialogs;
let poap: PoapService;
let $address: BehaviorSubject<string>;

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  [server, dialogs, $address] = [new FakeServer(), new FakeDialogs(), new BehaviorSubject(address)];
  TestBed.configureTestingModule({ providers: [server.provider, dialogs.provider, provideZerlin({ $address })] });
  poap = TestBed.inject(PoapService);
});
afterEach(() => vi.useRealTimers());

function cache(key: string, text: string, wallet = address): void {
  localStorage.setItem(key, text);
  localStorage.setItem('poap-cached-wallet', wallet);
}

it.each([
  ['https://BADGES.localhost/claim/abc?x=1', 'abc?x=1'],
  ['https://badges.localhost/token/abc', undefined],
  ['https://badges.localhost:8443/claim/abc', undefined],
  ['https://badges.localhost.forger.example/claim/abc', undefined],
  ['/claim/abc', undefined],
])('the link %s has the badge hash %s', (link, hash) => {
  expect(poap.isPOAPLink(link)).toBe(Boolean(hash));
  if (hash) expect(poap.getQrHashFromLink(link)).toBe(hash);
  else expect(() => poap.getQrHashFromLink(link)).toThrow('it is not a poap url');
});

describe('The scan of the wallet', () => {
  /** Starts a scan, and notes each state and each list, by its token ids. */
  function scan(): unknown[] {
    const seen: unknown[] = [];
    poap.$scanState.subscribe((state) => seen.push(state));
    poap.getMyPoapNfts().subscribe((badges) => seen.push(badges.map(({ tokenId }) => tokenId)));
    return seen;
  }
  const cached = JSON.stringify([badge('1')]);

  it('publishes the cached list at once, then stores and publishes the badges of the reply', async () => {
    cache('poap-list', cached);
    server.reply = () => [null, { tokenId: '3' }, { ...badge('2'), owner: null }];
    const seen = scan();
    expect(seen).toEqual(['reading', ['1']]);

    await pass(0);
    expect(seen).toEqual(['reading', ['1'], ['2'], 'read']);
    expect(JSON.parse(localStorage.getItem('poap-list')!)).toEqual([badge('2')]);
  });

  it.each([
    ['keeps the cached list', cached, address, ['reading', ['1'], 'failed']],
    ['shows none of another wallet’s', cached, otherAddress, ['reading', 'failed', []]],
    ['takes an unreadable cache for none', '[{', address, ['reading', 'failed', []]],
  ])('%s while it fails', async (_what, text, wallet, expected) => {
    cache('poap-list', text, wallet);
    server.reply = () => failure();
    const seen = scan();

    await pass(60_000);
    expect(seen).toEqual(expected);
  });

  it('retries in one loop however often it is started: three times quickly, then every ten seconds', async () => {
    server.reply = () => failure();
    scan();
    await pass(0);
    const start = Date.now();
    const sentAt: number[] = [];
    server.reply = () => (sentAt.push(Date.now() - start) < 6 ? failure() : []);

    scan();
    await pass(120_000);

    expect(sentAt).toEqual([0, 2000, 4000, 6000, 16_000, 26_000]);
    expect(await firstValueFrom(poap.$isFetchingPoapNfts)).toBe(false);
  });

  it('gives an empty list after two seconds of silence, while it is still reading', async () => {
    server.reply = () => after(5000, [badge('1')]);
    const seen = scan();

    await pass(2000);
    expect(seen).toEqual(['reading', []]);
    await pass(3000);
    expect(seen).toEqual(['reading', [], ['1'], 'read']);
  });

  it('follows a switch of wallet, and drops the former wallet’s list and late reply', async () => {
    cache('poap-list', cached);
    server.reply = (url) => (url.endsWith(address) ? after(1000, [badge('1')]) : after(10, [badge('2')]));
    const seen = scan();

    $address.next(otherAddress);
    await pass(5000);

    expect(seen).toEqual(['reading', ['1'], [], ['2'], 'read']);
    expect(JSON.parse(localStorage.getItem('poap-list')!)).toEqual([badge('2')]);
  });
});

describe('The identity of the badges', () => {
  it('comes from the cache at once, then from the service', async () => {
    cache('poap-identity', JSON.stringify({ data: { name: 'Old' }, address: poap.poapAddress }));
    server.reply = () => ({ name: 'New' });
    const names: unknown[] = [];
    poap.getPoapIdentity().subscribe(({ data }) => names.push(data.name));
    expect(names).toEqual(['Old']);

    await pass(0);
    expect(names).toEqual(['Old', 'New']);
    expect(server.urls).toEqual([`/sandbox/api/identity/polygon/${poap.poapAddress}`]);
  });

  it.each([
    ['the service fails', () => failure()],
    ['the service is busy', () => ({ message: 'Too many requests' })],
  ])('that is known already stays, without a question, while %s', async (_, reply) => {
    const known = { data: { name: 'Old' }, address: poap.poapAddress };
    cache('poap-identity', JSON.stringify(known));
    server.reply = reply;
    const $identity = poap.getPoapIdentity();
    await pass(60_000);
    await vi.dynamicImportSettled();

    expect(server.requests).toHaveLength(4);
    expect(dialogs.modal).not.toHaveBeenCalled();
    expect(await firstValueFrom($identity)).toEqual(known);
  });

  const goTo = (url: string) => vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue(url);

  it.each([
    ['Retry', true, 5],
    ['OK', false, 4],
  ])('opens one modal after four failures, which is answered by %s', async (_button, answer, requests) => {
    goTo('/tab/brand-list/poap-nft-list');
    server.reply = () => failure();
    poap.getPoapIdentity();
    poap.getPoapIdentity();
    await pass(6000);
    await vi.dynamicImportSettled();
    expect(dialogs.modal).toHaveBeenCalledOnce();

    server.reply = () => ({ name: 'POAP' });
    dialogs.close(answer);
    await pass(60_000);
    expect(server.requests).toHaveLength(requests);
  });

  it.each([
    ['/tab/brand-list/poap-detail/qr-hash/abc', 1],
    ['/tab/brand-list/brand-page/0x773211AaCfde8782Ba241fddb471925B4A41d209', 1],
    ['/tab/brand-list', 0],
    ['/tab/brand-list/product-detail/mainnet/12/abc/requestOwnership', 0],
  ])('that can’t be read is asked about on %s %i times, after the PIN', async (url, times) => {
    goTo('/tab/brand-list/poap-nft-list');
    server.reply = () => failure();
    let closePinPage!: () => void;
    void TestBed.inject(Interruptions).holdDuring(() => new Promise<void>((resolve) => (closePinPage = resolve)));
    poap.getPoapIdentity();
    await pass(10_000);
    await vi.dynamicImportSettled();
    expect(dialogs.modal).not.toHaveBeenCalled();

    goTo(url);
    closePinPage();
    await pass(0);
    await vi.dynamicImportSettled();
    expect(dialogs.modal).toHaveBeenCalledTimes(times);
  });
});

it('sends a read four times before it fails, with values that can’t change the request', async () => {
  server.reply = () => failure();
  const reads = Promise.allSettled([
    firstValueFrom(poap.getPOAPByTokenId('../1')),
    firstValueFrom(poap.getPOAPNFTfromPOAPLink('https://badges.localhost/claim/a&b#c')),
  ]);
  await pass(6000);

  expect(await reads).toMatchObject([{ status: 'rejected' }, { status: 'rejected' }]);
  const urls = ['/sandbox/badges/token/..%2F1', '/sandbox/badges/actions/claim-qr?qr_hash=a%26b%23c'];
  expect(server.urls).toEqual([...urls, ...urls, ...urls, ...urls]);
});

it.each([
  ['a record without an event', () => ({ id: 7, event: null })],
  ['an unknown token', () => failure(404)],
])('takes %s for no badge, and does not ask again', async (_, reply) => {
  server.reply = reply;

  expect(await firstValueFrom(poap.getPOAPByTokenId(7))).toBeUndefined();
  expect(server.requests).toHaveLength(1);
});

it.each([
  [() => ({ tokenId: 7 }), '7'],
  [() => ({}), undefined],
  [() => failure(404), undefined],
])('finds the wallet’s badge of an event, or none (%#)', async (reply, tokenId) => {
  server.reply = reply;

  expect(await poap.findTokenIdOfEventIdOfAddress({ eventId: 3 })).toBe(tokenId);
  expect(server.urls).toEqual([`/sandbox/badges/actions/scan/${address}/3`]);
});

it('claims for the wallet’s address, and reads the claim’s status', async () => {
  server.reply = (_url, { method }) => (method === 'POST' ? { queue_uid: 'q1' } : { status: 'FINISH' });

  const { queue_uid } = await firstValueFrom(poap.claimPOAP({ secret: 's', qr_hash: 'h' }));

  expect(server.requests[0]!.serializeBody()).toBe(`{"qr_hash":"h","secret":"s","address":"${address}"}`);
  expect(await firstValueFrom(poap.getQueueStatus(queue_uid!))).toEqual({ status: 'FINISH' });
  expect(server.urls).toEqual(['/sandbox/badges/actions/claim-qr', '/sandbox/badges/queue-message/q1']);
});
