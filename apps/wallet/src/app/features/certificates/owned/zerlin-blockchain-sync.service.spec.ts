import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeServer, failure } from '../../../../../test/fake-server';
import { address, otherAddress as issuer } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { UserService } from '../../../core/account/user.service';
import { ZerlinBlockchainSyncService } from './zerlin-blockchain-sync.service';

const readTime = 1000;
const read = () => new Promise((resolve) => setTimeout(resolve, readTime));
const getIdentity = vi.fn<(...call: unknown[]) => Promise<unknown>>();
const getCertificate = vi.fn<(...call: unknown[]) => Promise<unknown>>();

let server: FakeServer;
let sync: ZerlinBlockchainSyncService;
let $address: BehaviorSubject<string>;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  for (const method of [getIdentity, getCertificate]) method.mockReset().mockImplementation(read);
  $address = new BehaviorSubject(address);
  server = new FakeServer();
  server.reply = () =>
    Array.from({ length: 25 }, (_, tokenId) => ({ tokenId, issuer, network: tokenId ? 'polygon' : 'norelle' }));
  const getWalletInstance = async (network: string) => ({
    methods: { getIdentity: getIdentity.bind(null, network), getCertificate: getCertificate.bind(null, network) },
  });
  sync = TestBed.configureTestingModule({
    providers: [
      server.provider,
      provideZerlin({ $address, getWalletInstance }),
      { provide: UserService, useValue: { $chainType: { get: () => of('mainnet') } } },
    ],
  }).inject(ZerlinBlockchainSyncService);
});
afterEach(() => vi.useRealTimers());

it('refreshes each identity once, then the changed contents ten at a time, each on its own network', async () => {
  sync.syncWithBlockchain();

  await vi.advanceTimersByTimeAsync(readTime);
  expect(getCertificate).toHaveBeenCalledTimes(10);
  await vi.runAllTimersAsync();

  expect(getIdentity.mock.calls).toEqual(['norelle', 'polygon'].map((on) => [on, issuer, { forceRefresh: true }]));
  const query = { content: { refreshIfChanged: true } };
  expect(getCertificate).toHaveBeenCalledTimes(25);
  expect(getCertificate).toHaveBeenCalledWith('norelle', 0, '', query);
  expect(getCertificate).toHaveBeenCalledWith('polygon', 24, '', query);
});

it('passes an empty query on as it is, and is not stopped by a read that fails or hangs', async () => {
  getCertificate.mockImplementation(async (_network, id) => (id ? new Promise(() => undefined) : failure()));
  sync.syncAllCertificate({});
  await vi.runAllTimersAsync();

  expect(getIdentity).not.toHaveBeenCalled();
  expect(getCertificate).toHaveBeenLastCalledWith('polygon', 24, '', {});
});

it('syncs once per run unless forced, and merges the triggers that come during a pass', async () => {
  sync.syncWithBlockchain();
  await vi.runAllTimersAsync();
  sync.syncWithBlockchain();
  await vi.runAllTimersAsync();
  expect(server.urls).toHaveLength(1);

  for (let trigger = 0; trigger < 5; trigger++) {
    sync.syncWithBlockchain(true);
    await vi.advanceTimersByTimeAsync(10);
  }
  await vi.runAllTimersAsync();
  expect(server.urls).toHaveLength(3);
});

it('stops when the wallet is replaced', async () => {
  sync.syncAllCertificate({});
  await vi.advanceTimersByTimeAsync(0);
  $address.next(issuer);
  await vi.runAllTimersAsync();

  expect(getCertificate).toHaveBeenCalledTimes(10);
});

it('starts no read while the user is waiting for one, nor right after it', async () => {
  void sync.holdBackDuring(new Promise((resolve) => setTimeout(resolve, 5000)));
  sync.syncAllCertificate({});

  await vi.advanceTimersByTimeAsync(7999);
  expect(getCertificate).not.toHaveBeenCalled();
  await vi.runAllTimersAsync();
  expect(getCertificate).toHaveBeenCalledTimes(25);
});
