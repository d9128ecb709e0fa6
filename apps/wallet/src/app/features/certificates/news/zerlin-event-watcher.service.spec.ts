import { TestBed } from '@angular/core/testing';
import { Events, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { BehaviorSubject, Subject } from 'rxjs';
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeServer, failure } from '../../../../../test/fake-server';
import { NativeStore } from '../../../../../test/native-store';
import { address, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { UserService } from '../../../core/account/user.service';
import { NativeStorage } from '../../../core/native/native-storage';
import { VibrationService } from '../../../core/native/vibration';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { ZerlinBlockchainSyncService } from '../owned/zerlin-blockchain-sync.service';
import './new-events'; // loaded now, because the fake clock does not wait for them
import './news-announcer';
import { ZerlinEventWatcherService } from './zerlin-event-watcher.service';

const start = Date.parse('2030-01-01T00:00:00.000Z');
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

let server: FakeServer;
let store: NativeStore;
let recorded: { at: number; event: { returnValues: Record<string, string>; timestamp?: number | string } }[];
/** Milliseconds by which the device's clock is ahead of the API's. */
let lead: number;

/** The API records an event in which `argument` names the wallet. It happened at `time`, if the API tells. */
function record(
  argument: '_to' | '_from' | '_receiver',
  _tokenId = '1',
  others: Record<string, string> = {},
  time?: number,
): void {
  const returnValues = { [argument]: address, _tokenId, ...others };
  const timestamp = time && time / 1000;
  const event = { network: 'polygon', transactionHash: `0x${recorded.length}`, returnValues, timestamp };
  recorded.push({ at: Date.now() - lead, event });
}

function list(url: string): unknown[] {
  const [, argument = '', wallet, after = ''] = /returnValues\.(\w+)=(\w+)&createdAfter=(.+)/.exec(url)!;
  return recorded
    .filter(({ at, event }) => at > Date.parse(after) && event.returnValues[argument] === wallet)
    .map(({ event }) => event);
}

/** Starts the app, or restarts it with what it has stored. */
function startApp({ isStoring = true } = {}) {
  const now = Date.now();
  vi.clearAllTimers(); // sets the clock back too
  vi.setSystemTime(now);
  const app = {
    $address: new BehaviorSubject(address),
    $chainType: new BehaviorSubject('mainnet'),
    toasts: [] as string[],
    headers: [] as (string | undefined)[],
    getWalletInstance: vi.fn().mockRejectedValue(new Error('offline')),
    received: [] as unknown[],
    ownedChanged: vi.fn(),
    messagesChanged: vi.fn(),
    logEvent: vi.fn(),
    syncAllCertificate: vi.fn(),
    vibrateRepeat: vi.fn(),
  };
  const show = ({ message, header }: { message: string; header?: string }) => {
    app.toasts.push(message);
    app.headers.push(header);
  };
  TestBed.resetTestingModule().configureTestingModule({
    providers: [
      server.provider,
      provideZerlin(app),
      { provide: NativeStorage, useValue: store },
      { provide: UserService, useValue: { $chainType: { get: () => app.$chainType } } },
      { provide: ToasterService, useValue: { show } },
      [EventLoggerService, VibrationService, ZerlinBlockchainSyncService].map((provide) => ({
        provide,
        useValue: app,
      })),
    ],
  });
  const watcher = TestBed.inject(ZerlinEventWatcherService);
  watcher.$transferToReceived.subscribe(({ returnValues }) => app.received.push(returnValues._tokenId));
  watcher.$ownedChanged.subscribe(app.ownedChanged);
  watcher.$messagesChanged.subscribe(app.messagesChanged);
  watcher.initWatch(Promise.resolve(isStoring));
  return app;
}

beforeAll(() => import('@zerlin/zerlinjs/issuer')); // its first load takes real time
beforeEach(() => {
  vi.useFakeTimers({ now: start });
  [server, store, recorded, lead] = [new FakeServer(), new NativeStore(), [], 0];
  server.reply = list;
  Object.assign(serverClock, { reading: undefined }); // another run
});
afterEach(() => vi.useRealTimers());

it('asks every five seconds for what happened since the first start, and is silent while nothing does', async () => {
  record('_to');
  const app = startApp();

  await pass(5000);
  const contracts = '/sandbox/indexing/multichain/mainnet/contract';
  const since = `${address}&createdAfter=2030-01-01T00:00:00.000Z`;
  expect(server.urls.slice(1)).toEqual([
    `${contracts}/messageContract/MessageSent?returnValues._receiver=${since}`,
    `${contracts}/smartAssetContract/Transfer?returnValues._to=${since}`,
    `${contracts}/smartAssetContract/Transfer?returnValues._from=${since}`,
  ]);

  await pass(5000);
  expect(server.urls).toHaveLength(7);
  expect(await store.getItem('transferToDate')).toBe('2030-01-01T00:00:00.000Z');
  expect(app.toasts).toEqual([]);
  expect(app.messagesChanged).not.toHaveBeenCalled();
  expect(app.syncAllCertificate).not.toHaveBeenCalled();
});

it('announces each transfer at once, then refreshes the certificates and messages once', async () => {
  const app = startApp();
  const onTransferFrom = vi.fn();
  TestBed.inject(Events).subscribe('TransferFrom', onTransferFrom);
  await pass(1000);
  record('_to', '1');
  record('_to', '2');
  record('_from', '3');

  await pass(4000);

  const directions = ['TransferTo', 'TransferTo', 'TransferFrom'];
  expect(app.received).toEqual(['1', '2']);
  expect(onTransferFrom.mock.calls).toEqual([[recorded[2]!.event]]);
  expect(app.toasts).toEqual(directions.map((name) => `BlockChainEventToaster.${name}`));
  expect(app.logEvent.mock.calls).toEqual(directions.map((name) => [`watcher_${name}`]));
  expect(app.vibrateRepeat).toHaveBeenCalledTimes(3);
  expect(app.ownedChanged).toHaveBeenCalledOnce();
  expect(app.messagesChanged).toHaveBeenCalledOnce();
  expect(app.syncAllCertificate.mock.calls).toEqual([[{}]]);
  expect(await store.getItem('transferToDate')).toBe('2030-01-01T00:00:05.000Z');
});

it('shows no toast for a certificate that its owner deleted, but passes the news on', async () => {
  const app = startApp();
  const onTransferFrom = vi.fn();
  TestBed.inject(Events).subscribe('TransferFrom', onTransferFrom);
  await pass(1000);
  record('_from', '1', { _to: '0x000000000000000000000000000000000000dEaD' });
  record('_from', '2', { _to: otherAddress });

  await pass(4000);

  expect(onTransferFrom).toHaveBeenCalledTimes(2);
  expect(app.toasts).toEqual(['BlockChainEventToaster.TransferFrom']);
  expect(app.vibrateRepeat).toHaveBeenCalledOnce();
});

it.each([
  ['its name', '7', 'Meridian\n36 \u202E', true, 'Meridian 36'],
  ['the start of a long name', '7', 'x'.repeat(500), true, 'x'.repeat(60)],
  ['no name that a forger chose', '7', 'Meridian', false, undefined],
  ['no name if it has none', '7', undefined, true, undefined],
  ['no name if it can’t be read in time', '8', 'Meridian', true, undefined],
])('tells of a product that has left by %s', async (_, id, name, isIdentityVerified, header) => {
  const app = startApp();
  const content = { isAuthentic: true, data: { name } };
  const issuer = { isIdentityAuthentic: true, isIdentityVerified };
  const getCertificate = (asked: string) =>
    asked === '7' ? Promise.resolve({ content, issuer }) : new Promise(() => undefined);
  app.getWalletInstance.mockResolvedValue({ methods: { getCertificate } });
  await pass(1000);
  record('_from', id);
  await pass(6000);
  expect(app.headers).toEqual([header]);
});

it('announces messages 2.5 seconds apart, without vibration or re-sync', async () => {
  const app = startApp();
  await pass(1000);
  for (let count = 0; count < 3; count++) record('_receiver');
  await pass(4000);
  expect(app.logEvent.mock.calls).toEqual(Array(3).fill(['watcher_MessageReceive']));
  expect(app.messagesChanged).toHaveBeenCalledOnce();

  for (const shown of [0, 1, 2, 3, 3]) {
    expect(app.toasts).toEqual(Array(shown).fill('Notification.newMessageToaster'));
    await pass(2500);
  }
  expect(app.vibrateRepeat).not.toHaveBeenCalled();
  expect(app.ownedChanged).not.toHaveBeenCalled();
  expect(app.syncAllCertificate).not.toHaveBeenCalled();
});

it.each(['before', 'after'])(
  'announces once, restart or not, what is recorded during a poll %s its look-up',
  async (when) => {
    const app = startApp();
    await pass(1000);
    record('_to', '1');
    server.reply = async (url) => {
      const early = list(url);
      await new Promise((resolve) => setTimeout(resolve, 2000));
      return when === 'after' ? early : list(url);
    };
    await pass(5000);
    record('_to', '2');
    await pass(1000);

    server.reply = list;
    const restarted = startApp();
    await pass(20_000);
    expect([...app.received, ...restarted.received]).toEqual(['1', '2']);
  },
);

/** Starts the app for the first time, with a clock that is ahead of the API's. Certificate 9 has come before, and is no news. */
async function startAfterArrival(ahead: number) {
  lead = ahead;
  server.headers = () => ({ date: new Date(Date.now() - lead).toUTCString() });
  record('_to', '9');
  await pass(1500);
  return startApp();
}

it.each([-86_400_000, 0, 1500, 3_600_000])(
  'misses and repeats nothing, and announces nothing old, with a clock %i ms ahead of the API’s',
  async (ahead) => {
    const app = await startAfterArrival(ahead);

    await pass(1);
    for (const id of ['1', '2', '3']) {
      record('_to', id);
      await pass(10_000);
    }

    expect(app.received).toEqual(['1', '2', '3']);
  },
);

it.each([-86_400_000, 0, 1_800_000])(
  'misses nothing and tells nothing old if the phone sleeps in the middle of a reply, with a clock %i ms ahead',
  async (ahead) => {
    const app = await startAfterArrival(ahead);
    await pass(6000);
    record('_to', '1');
    server.reply = async (url) => {
      const early = list(url);
      await pause(2000);
      return early;
    };
    await pass(5000);
    vi.setSystemTime(Date.now() + 900_000);
    record('_to', '2');
    vi.setSystemTime(Date.now() + 2_700_000);
    await pass(15_000);
    expect(app.received).toEqual(['1', '2']);
  },
);

it('announces nothing old when the clock is set right after a first start', async () => {
  const app = await startAfterArrival(-86_400_000);
  await pass(6000);

  vi.setSystemTime(Date.now() - lead);
  lead = 0;
  await pass(10_000);
  record('_to', '1');
  await pass(5000);

  expect(app.received).toEqual(['1']);
});

it.each([['2040-01-01T00:00:00.000Z'], ['yesterday'], [7]])(
  'starts afresh from the stored cursor %j',
  async (cursor) => {
    await store.setItem('transferToDate', cursor);
    const app = startApp();
    await pass(1000);
    record('_to');

    await pass(4000);
    expect(app.received).toEqual(['1']);
  },
);

it('announces nothing a second time while the phone stores nothing', async () => {
  startApp();
  await pass(1000);
  record('_to');
  record('_from');
  await pass(4000);
  for (const key of ['transferToDate', 'transferFromDate']) await store.setItem(key, new Date(start).toISOString());
  await store.removeItem('announcedEvents');

  const restarted = startApp({ isStoring: false });
  await pass(5000);
  record('_to', '2');
  await pass(5000);
  expect(restarted.toasts).toEqual(['BlockChainEventToaster.TransferTo']);
});

it('announces nothing old of a wallet that is imported', async () => {
  const app = startApp();
  await pass(6000);
  record('_to', '1', { _to: otherAddress });
  await pass(60_000);

  app.$address.next(otherAddress);
  await pass(6000);
  record('_to', '2', { _to: otherAddress });
  await pass(5000);
  expect(app.received).toEqual(['2']);
});

it('announces nothing while one query fails, and all of it afterwards', async () => {
  const app = startApp();
  server.reply = (url) => (url.includes('MessageSent') ? failure() : list(url));
  await pass(1000);
  record('_to');
  await pass(9000);
  expect(app.received).toEqual([]);

  server.reply = list;
  await pass(5000);
  expect(app.received).toEqual(['1']);
});

it('skips ticks during a poll, which has a timeout', async () => {
  startApp();
  await pass(9999);
  server.requests.length = 0;
  server.reply = () => new Promise((_, reject) => setTimeout(reject, 7000));

  await pass(10_000);
  expect(server.requests.map(({ timeout }) => timeout)).toEqual([10_000, 10_000, 10_000]);
  await pass(1);
  expect(server.requests).toHaveLength(6);
});

describe('while the page is hidden', () => {
  function setHidden(isHidden: boolean): void {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
  }
  afterEach(() => vi.restoreAllMocks());

  it.each([0, 6000])('asks nothing, and tells the news right at the return (hidden after %i ms)', async (shownFor) => {
    if (!shownFor) setHidden(true);
    const app = startApp();
    await pass(shownFor);
    setHidden(true);
    server.requests.length = 0;
    await pass(1000);
    record('_to');
    await pass(600_000);
    expect(server.requests).toEqual([]);

    setHidden(false);
    await pass(1);
    expect(app.received).toEqual(['1']);
    await pass(5000);
    expect(server.requests.length).toBeGreaterThan(3);
  });

  it('keeps the news of a poll that was under way', async () => {
    const app = startApp();
    await pass(6000);
    record('_to');
    server.reply = (url) => pause(1000).then(() => list(url));
    await pass(4500);
    setHidden(true);
    await pass(60_000);
    expect(app.toasts).toEqual([]);

    setHidden(false);
    await pass(1);
    expect(app.toasts).toEqual(['BlockChainEventToaster.TransferTo']);
    await pass(20_000);
    expect(app.received).toEqual(['1']);
  });
});

describe('when the list of arrivals takes longer than a poll', () => {
  /** Milliseconds that the API takes for the list of arrivals. */
  let duration: number;
  const arrivals = () => server.requests.filter(({ urlWithParams }) => urlWithParams.includes('_to='));

  beforeEach(() => {
    server.reply = async (url, { timeout = 0 }) => {
      if (!url.includes('_to=')) return list(url);
      await pause(Math.min(duration, timeout));
      return duration > timeout ? failure(0) : list(url);
    };
  });

  it('gives it more time, tells the other news meanwhile, and is as quick as before afterwards', async () => {
    duration = 25_000;
    const app = startApp();
    await pass(1000);
    record('_to', '1');
    await pass(20_000);
    record('_receiver');
    await pass(5000);
    expect(app.messagesChanged).toHaveBeenCalledOnce();
    expect(app.received).toEqual([]);
    await pass(20_000);
    expect(app.received).toEqual(['1']);

    duration = 0;
    await pass(30_000);
    record('_to', '2');
    await pass(5000);
    expect(app.received).toEqual(['1', '2']);
    expect(arrivals().at(-1)!.timeout).toBe(10_000);
  });

  it('tells nothing twice if a newer list comes first', async () => {
    duration = 25_000;
    const app = startApp();
    await pass(1000);
    for (let id = 0; id < 200; id++) record('_to', String(id));
    server.reply = async (url, { timeout = 0 }) => {
      const early = list(url);
      if (!url.includes('_to=')) return early;
      const isTooLong = duration > timeout;
      await pause(Math.min(duration, timeout));
      return isTooLong ? failure(0) : early;
    };
    await pass(20_000);
    record('_to', '200');
    duration = 0;
    window.dispatchEvent(new Event('online'));
    await pass(60_000);
    expect(app.received).toHaveLength(201);
  });

  it('waits no minutes for a server that sends nothing, and asks at once after a sleep', async () => {
    duration = Infinity;
    const app = startApp();
    await pass(16_000);
    expect(arrivals()).toHaveLength(2);
    await pass(35_000);
    expect(arrivals()).toHaveLength(3);

    duration = 0;
    record('_to', '1');
    window.dispatchEvent(new Event('online'));
    await pass(5000);
    expect(app.received).toEqual(['1']);
  });
});

describe('after the API has rebuilt its index', () => {
  const day = 86_400_000;

  it.each<[string, (time?: number | string) => number | string]>([
    ['numbers', Number],
    ['texts', String],
  ])('tells nothing old, but lets the lists be read again, once (its times are %s)', async (_, form) => {
    const app = startApp();
    await pass(1000);
    for (const argument of ['_to', '_from', '_receiver'] as const) record(argument, '1', {}, start - 30 * day);
    for (const { event } of recorded) event.timestamp = form(event.timestamp);
    await pass(9000);
    expect([app.received, app.toasts, app.logEvent.mock.calls]).toEqual([[], [], []]);
    expect(app.ownedChanged).toHaveBeenCalledOnce();
    expect(app.messagesChanged).toHaveBeenCalledOnce();
  });

  it('tells what came while the phone was off, although old events were listed first', async () => {
    startApp();
    await pass(1000);
    record('_to', '1', {}, start);
    await pass(5000);
    vi.setSystemTime(start + 40 * day);
    const app = startApp();
    await pass(1000);
    record('_to', '2', {}, start - 30 * day);
    await pass(5000);
    record('_to', '3', {}, start + 20 * day);
    await pass(5000);
    expect(app.received).toEqual(['3']);
  });

  it('tells what one network’s index lists hours late', async () => {
    const app = startApp();
    await pass(1000);
    record('_to', '1', {}, start);
    await pass(5000);
    record('_to', '2', {}, start - day / 2);
    await pass(5000);
    expect(app.received).toEqual(['1', '2']);
  });
});

it.each([
  ['wallet', '$address', otherAddress],
  ['chain type', '$chainType', 'testnet'],
] as const)('drops the reply of a poll during which the %s was switched', async (_what, stream, value) => {
  const app = startApp();
  const answer = new Subject<void>();
  server.reply = (url) => new Promise((resolve) => answer.subscribe(() => resolve(list(url))));
  await pass(1000);
  record('_to');
  await pass(4000);

  app[stream].next(value);
  answer.next();
  await pass(5000);

  expect(app.toasts).toEqual([]);
  expect(server.urls.at(-1)).toContain(value);
});

it('passes over malformed events, and hands on a flood of transfers with a few toasts and a bounded memory', async () => {
  const app = startApp();
  server.reply = (url) => [null, { network: 'polygon' }, ...list(url)];
  await pass(1000);
  for (let id = 0; id < 12_000; id++) record('_to', String(id));
  await pass(5000);
  expect(app.received).toHaveLength(12_000);
  expect(app.toasts).toHaveLength(5);
  expect(await store.getItem('announcedEvents')).toHaveProperty('transferToDate.length', 10_000);

  record('_to');
  await pass(5000);
  expect(await store.getItem('announcedEvents')).toHaveProperty('transferToDate.length', 101);
});
