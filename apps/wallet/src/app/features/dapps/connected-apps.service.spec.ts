import { EventEmitter } from 'node:events';
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { ConnectedApps } from './connected-apps.service';
import { WalletConnectService } from './v1/wallet-connect.service';
import { WalletConnectV2Init } from './v2/wallet-connect-v2-init.service';
import { WalletConnectV2Utils } from './v2/wallet-connect-v2-utils.service';

const uri = 'wc:7f6e@2?relay-protocol=irn&symKey=5a';

function setUp() {
  const $flip = new BehaviorSubject(true);
  const [init, pair, alert, handleError, handleLink] = [vi.fn(), vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const sign = { events: new EventEmitter(), core: { pairing: { pair } }, session: { keys: [] } };
  const auth = { events: new EventEmitter() };
  const flips = { $isFeatureFlip: () => $flip, $isFeatureFlipOnce: () => $flip };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: ErrorHandler, useValue: { handleError } },
      { provide: FeatureFlipService, useValue: flips },
      { provide: ToasterService, useValue: { alert } },
      { provide: WalletConnectService, useValue: { handleLink } },
      { provide: WalletConnectV2Init, useValue: { init } },
      { provide: WalletConnectV2Utils, useValue: { getClient: async () => ({ sign, auth }) } },
    ],
  });
  return { apps: TestBed.inject(ConnectedApps), $flip, init, pair, alert, handleError, handleLink, sign, auth };
}

beforeAll(async () => {
  serverClock.learn();
  await import('./v2/pair'); // loaded with the real clock
});

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it('starts version 2 with its flip, and tries again when that has failed', async () => {
  const { apps, $flip, init, handleError } = setUp();
  $flip.next(false);
  init.mockRejectedValueOnce(new Error('No network'));
  apps.start();
  await vi.advanceTimersByTimeAsync(100);
  expect(init).not.toHaveBeenCalled();

  $flip.next(true);
  await vi.waitFor(() => expect(handleError).toHaveBeenCalledOnce());
  $flip.next(true);
  await vi.waitFor(() => expect(init).toHaveBeenCalledTimes(2));
});

it.each([
  ['session_proposal', uri],
  ['auth_request', uri.replace('wc:', 'wc://')],
])('connects an app of version 2 by its %s', async (event, uri) => {
  const { apps, pair, sign, auth, alert } = setUp();
  pair.mockImplementation(async () => {
    sign.events.emit('session_proposal', { params: { pairingTopic: 'of another app' } });
    if (event === 'session_proposal') sign.events.emit(event, { params: { pairingTopic: '7f6e' } });
    else auth.events.emit(event, { topic: '7f6e' });
  });

  expect(await apps.connect(uri)).toBe(true);
  expect(pair.mock.calls).toEqual([[{ uri }]]);
  expect(alert).not.toHaveBeenCalled();
});

it.each([
  ['has expired', 'pair() URI has expired. Please try again with a new connection URI.'],
  ['was used', 'Pairing already exists: 7f6e. Please try again with a new connection URI.'],
])('tells the user that a code %s', async (_what, refusal) => {
  const { apps, alert, pair } = setUp();
  pair.mockRejectedValue(new Error(refusal));

  expect(await apps.connect(uri)).toBe(false);
  expect(alert.mock.calls[0]![0].message).toBe('WalletConnect.handshakeError.text');
});

it('tells the user once that the app of a code stays silent, also if its link came twice', async () => {
  const { apps, alert } = setUp();

  const connected = Promise.all([apps.connect(uri), apps.connect(uri)]);
  await vi.advanceTimersByTimeAsync(6000);

  expect(await connected).toEqual([false, false]);
  expect(alert.mock.calls).toMatchObject([[{ message: 'WalletConnect.handshakeError.text' }]]);
});

it.each([
  ['expired', 'pair() URI has expired. Please try again with a new connection URI.'],
  ['failed', 'WebSocket connection closed abnormally with code: 3000'],
])('names a wrong clock as the cause where a code would have %s', async (_, refusal) => {
  const { apps, alert, pair } = setUp();
  pair.mockRejectedValue(new Error(refusal));
  serverClock.learn(new Date(Date.now() - 86_400_000).toUTCString());
  onTestFinished(() => void Object.assign(serverClock, { reading: undefined }));

  expect(await apps.connect(uri)).toBe(false);
  expect(alert.mock.calls[0]![0].message).toBe('WalletConnect.clockError.text');
});

it('gives up on a relay that does not answer', async () => {
  const { apps, pair } = setUp();
  pair.mockReturnValue(new Promise(() => undefined));

  const connected = expect(apps.connect(uri)).rejects.toThrow('no answer');
  await vi.advanceTimersByTimeAsync(15_000);
  await connected;
});

it('connects no app of version 2 while that is switched off', async () => {
  const { apps, $flip, init } = setUp();
  $flip.next(false);

  await expect(apps.connect(uri)).rejects.toThrow('switched off');
  expect(init).not.toHaveBeenCalled();
});

it('hands a code of version 1 over, and lets go of one that a newer code has replaced', async () => {
  const { apps, handleLink } = setUp();
  const first = 'wc:8a5e@1?bridge=https%3A%2F%2Fbridge.example&key=41';
  handleLink.mockReturnValueOnce(undefined);
  handleLink.mockImplementationOnce((_uri, onScanProcessed) => onScanProcessed({ shutdownCamera: true }));

  const [replaced, newer] = [apps.connect(first), apps.connect(`${first}b`)];
  expect(await newer).toBe(true);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await replaced).toBe(false);
});
