import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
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
  unsent: [],
};
const store = (session: object): void => localStorage.setItem('walletconnect', JSON.stringify(session));

/**
 * The bridge keeps what has no reader, and no app writes to it. One at `down.example` can't be reached, one at
 * `slow.example` takes three seconds to connect, and one at `silent.example` then gives no answer.
 */
class FakeSocket {
  static readonly OPEN = 1;
  static opened: FakeSocket[] = [];
  static isAway = false;
  readyState = 1;
  readonly kept = new Map<string, string>();
  readonly close = vi.fn();
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  readonly send = vi.fn((text: string) => {
    const { type, topic } = JSON.parse(text) as { type: string; topic: string };
    if (type === 'pub') this.kept.set(topic, text);
    const data = this.kept.get(topic);
    if (type === 'sub' && data && !this.isSilent && !FakeSocket.isAway)
      queueMicrotask(() => this.onmessage?.({ data }));
  });
  private readonly isSilent: boolean;

  constructor(address: string) {
    FakeSocket.opened.push(this);
    this.isSilent = address.includes('silent.example');
    if (address.includes('slow.example')) setTimeout(() => this.onopen?.(), 3000);
    else if (!address.includes('down.example')) queueMicrotask(() => this.onopen?.());
  }
}

/** What an app sends as soon as it shows its code. */
async function sendSessionRequest(): Promise<void> {
  const request = { id: 7, method: 'wc_sessionRequest', params: [{ peerId: 'app', peerMeta: null, chainId: 1 }] };
  const payload = JSON.stringify(await encrypt(request, key));
  FakeSocket.opened[0]!.onmessage!({ data: JSON.stringify({ topic: 'topic', payload }) });
}

const toaster = { alert: vi.fn(), show: vi.fn(), dismiss: vi.fn() };
const dialogs = new FakeDialogs();

function start(zerlin: Parameters<typeof provideZerlin>[0] = {}): WalletConnectService {
  const getWalletInstance = async () => ({ address, mnemnonic: phrase, privateKey: `0x${'35'.repeat(32)}` });
  TestBed.configureTestingModule({
    providers: [
      provideZerlin({ getWalletInstance, ...zerlin }),
      provideTranslateService(),
      dialogs.provider,
      { provide: EventLoggerService, useValue: { logEvent: vi.fn() } },
      { provide: NavController, useValue: { navigateForward: vi.fn() } },
      { provide: ToasterService, useValue: toaster },
    ],
  });
  return TestBed.inject(WalletConnectService);
}

beforeAll(() => import('../modals/connect-to-website-modal.component')); // takes long on a busy machine

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  vi.stubGlobal('WebSocket', FakeSocket);
  Object.assign(FakeSocket, { opened: [], isAway: false });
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
  ['the same on a slow network', uri.replace('bridge.', 'slow.'), {}, 5750, 'WalletConnect.handshakeError.text'],
  ['a code whose bridge is silent', uri.replace('bridge.', 'silent.'), {}, 12_750, 'WalletConnect.timeoutError.text'],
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
  await vi.waitFor(() => expect(FakeSocket.opened).toHaveLength(1));
  service.handleLink(uri, outcomes[0]);

  await sendSessionRequest();
  await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalled());
  service.handleLink(uri, outcomes[1]);

  await vi.advanceTimersByTimeAsync(60_000);
  for (const outcome of outcomes) expect(outcome.mock.calls).toEqual([[{ shutdownCamera: true }]]);
  expect([FakeSocket.opened.length, dialogs.modal.mock.calls.length, alerts()]).toEqual([1, 1, []]);
});

it('tells of a connection only once the bridge has the approval', async () => {
  dialogs.modal.mockResolvedValueOnce(true);
  start().handleLink(uri);
  await vi.waitFor(() => expect(FakeSocket.opened).toHaveLength(1));
  FakeSocket.isAway = true;
  await sendSessionRequest();
  await vi.waitFor(() => expect(localStorage.getItem('walletconnect')).toContain('"unsent":["'));

  await vi.advanceTimersByTimeAsync(20_000);
  expect(toaster.show.mock.calls).toMatchObject([[{ message: 'WalletConnect.connected.unconfirmed' }]]);
  expect(dialogs.modal).toHaveBeenCalledOnce();

  FakeSocket.isAway = false;
  window.dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalledTimes(2));
  expect(toaster.dismiss).toHaveBeenCalled();
  expect(localStorage.getItem('walletconnect')).toContain('"unsent":[]');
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
  await vi.waitFor(() => expect(FakeSocket.opened).toHaveLength(1));
  service.handleLink('wc:stored@1');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await service.getDevToolsInfos()).toMatchObject({ connected: true });
  expect([FakeSocket.opened.length, alerts()]).toEqual([1, []]);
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
  const told = { accounts: [otherAddress], chainId: 137 };
  await vi.waitFor(() => expect(JSON.parse(localStorage.getItem('walletconnect')!)).toMatchObject(told));
});

it('ends the old session for a new link, also one that it has not resumed yet', async () => {
  store(stored);
  const $walletInitialize = new ReplaySubject<string>(1);
  start({ $walletInitialize }).handleLink(uri);
  $walletInitialize.next('mainnet');
  await vi.waitFor(() => expect(FakeSocket.opened).toHaveLength(2));

  const [old, current] = FakeSocket.opened;
  expect(old!.close).toHaveBeenCalled();
  expect(old!.kept.has('app')).toBe(true);
  expect(current!.close).not.toHaveBeenCalled();
  expect(localStorage.getItem('walletconnect')).toBeNull();
});
