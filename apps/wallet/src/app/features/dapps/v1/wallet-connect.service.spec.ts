import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER, ReplaySubject } from 'rxjs';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { address, otherAddress, phrase } from '../../../../../test/wallets';
import { FakeDialogs } from '../../../../../test/dialogs';
import { provideZerlin } from '../../../../../test/zerlin';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { encrypt } from './message-cipher';
import type { SessionRecord } from './session-record';
import { WalletConnectService } from './wallet-connect.service';

const key = '5e'.repeat(32);
const uri = `wc:topic@1?bridge=https%3A%2F%2Fbridge.example&key=${key}`;

const stored: SessionRecord = {
  ...{ connected: true, accounts: [address], chainId: 137, bridge: 'https://bridge.example', key },
  ...{ clientId: 'wallet', clientMeta: null, peerId: 'app', peerMeta: null, handshakeId: 7, handshakeTopic: 'stored' },
};
const store = (session: object): void => localStorage.setItem('walletconnect', JSON.stringify(session));

/** The bridge accepts the connection and stays silent. One at `down.example` can't be reached. */
class SilentSocket {
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static opened: SilentSocket[] = [];
  readyState = 1;
  readonly send = vi.fn();
  readonly close = vi.fn();
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;

  constructor(address: string) {
    SilentSocket.opened.push(this);
    if (!address.includes('down.example')) queueMicrotask(() => this.onopen?.());
  }
}

const loader = { dismiss: vi.fn() };
const toaster = { alert: vi.fn() };
const dialogs = new FakeDialogs();

function start(zerlin: Parameters<typeof provideZerlin>[0] = {}): WalletConnectService {
  const getWalletInstance = async () => ({ address, mnemnonic: phrase, privateKey: `0x${'35'.repeat(32)}` });
  TestBed.configureTestingModule({
    providers: [
      provideZerlin({ getWalletInstance, ...zerlin }),
      provideTranslateService(),
      dialogs.provider,
      { provide: EventLoggerService, useValue: { logEvent: vi.fn() } },
      { provide: LoaderService, useValue: loader },
      { provide: NavController, useValue: { navigateForward: vi.fn() } },
      { provide: ToasterService, useValue: toaster },
    ],
  });
  return TestBed.inject(WalletConnectService);
}

beforeAll(() => import('../modals/connect-to-website-modal.component')); // takes long on a busy machine

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  vi.stubGlobal('WebSocket', SilentSocket);
  SilentSocket.opened = [];
  localStorage.clear();
  vi.clearAllMocks();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const alerts = (): unknown[] => toaster.alert.mock.calls.map(([{ message }]) => message);

it.each([
  ['a used or expired code', uri, {}, 2750, 'WalletConnect.handshakeError.text'],
  [
    'an incomplete code',
    'wc:topic@1?bridge=https%3A%2F%2Fbridge.example',
    {},
    12_750,
    'WalletConnect.timeoutError.text',
  ],
  ['a code whose bridge is down', uri.replace('bridge.', 'down.'), {}, 12_750, 'WalletConnect.timeoutError.text'],
  ['a wallet that does not open', uri, { $walletInitialize: NEVER }, 12_750, 'WalletConnect.timeoutError.text'],
])('gives up %s in time, and the scanner goes on', async (_, link, zerlin, time, message) => {
  const onScanProcessed = vi.fn();
  start(zerlin).handleLink(link, onScanProcessed);

  await vi.advanceTimersByTimeAsync(time - 1);
  expect([...alerts(), ...onScanProcessed.mock.calls]).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(alerts()).toEqual([message]);
  expect(onScanProcessed.mock.calls).toEqual([[{ shutdownCamera: false }]]);
  expect(loader.dismiss).toHaveBeenCalledOnce();
});

it('gives each link its own time', async () => {
  const service = start();
  service.handleLink(uri);
  await vi.advanceTimersByTimeAsync(2000);
  service.handleLink(uri.replace('topic', 'another'));
  await vi.advanceTimersByTimeAsync(2749);
  expect(alerts()).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(alerts()).toHaveLength(1);
});

it('asks once when a link comes again, before the session request or after it', async () => {
  const service = start();
  const outcomes = [vi.fn(), vi.fn()];
  service.handleLink(uri);
  await vi.waitFor(() => expect(SilentSocket.opened).toHaveLength(1));
  service.handleLink(uri, outcomes[0]);

  const request = { id: 7, method: 'wc_sessionRequest', params: [{ peerId: 'app', peerMeta: null, chainId: 1 }] };
  const payload = JSON.stringify(await encrypt(request, key));
  SilentSocket.opened[0]!.onmessage!({ data: JSON.stringify({ topic: 'topic', payload }) });
  await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalled());
  service.handleLink(uri, outcomes[1]);

  await vi.advanceTimersByTimeAsync(60_000);
  for (const outcome of outcomes) expect(outcome.mock.calls).toEqual([[{ shutdownCamera: true }]]);
  expect([SilentSocket.opened.length, dialogs.modal.mock.calls.length, alerts()]).toEqual([1, 1, []]);
});

it('resumes a stored session on its chain, without a word', async () => {
  store(stored);
  const service = start();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await service.getDevToolsInfos()).toMatchObject({ connected: true, chainId: 137 });
  expect([...alerts(), ...dialogs.modal.mock.calls]).toEqual([]);
});

it('keeps a session whose app opens its link again with a request, even before the session is resumed', async () => {
  store(stored);
  const $walletInitialize = new ReplaySubject<string>(1);
  const service = start({ $walletInitialize });
  service.handleLink('wc:stored@1');
  $walletInitialize.next('mainnet');
  await vi.waitFor(() => expect(SilentSocket.opened).toHaveLength(1));
  service.handleLink('wc:stored@1');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await service.getDevToolsInfos()).toMatchObject({ connected: true });
  expect([SilentSocket.opened.length, alerts()]).toEqual([1, []]);
});

it.each([
  { ...stored, chainId: 5 },
  { ...stored, key: 'short' },
])('forgets a session that it can not resume', async (session) => {
  store(session);
  const service = start();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(localStorage.getItem('walletconnect')).toBeNull();
  expect(await service.getDevToolsInfos()).toMatchObject({ connected: false });
});

it('tells the app the new address after an import', async () => {
  store(stored);
  const $address = new ReplaySubject<string>(1);
  $address.next(address);
  start({ $address });
  await vi.advanceTimersByTimeAsync(1);
  $address.next(otherAddress);
  expect(JSON.parse(localStorage.getItem('walletconnect')!)).toMatchObject({ accounts: [otherAddress], chainId: 137 });
});

it('ends the old session for a new link, also one that it has not resumed yet', async () => {
  store(stored);
  const $walletInitialize = new ReplaySubject<string>(1);
  start({ $walletInitialize }).handleLink(uri);
  $walletInitialize.next('mainnet');
  await vi.waitFor(() => expect(SilentSocket.opened).toHaveLength(2));

  const [old, current] = SilentSocket.opened;
  expect(old!.close).toHaveBeenCalled();
  expect(old!.send.mock.lastCall![0]).toContain('"topic":"app","type":"pub"');
  expect(current!.close).not.toHaveBeenCalled();
  expect(localStorage.getItem('walletconnect')).toBeNull();
});
