import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { startSandbox, type Brand, type Certificate, type Sandbox } from '@zerlin/sandbox';
import { Zerlin, type ZerlinWallet, type ZerlinWalletBuilder } from '@zerlin/zerlinjs';
import { UnreachableError } from '@zerlin/zerlinjs/unreachable';
import { BehaviorSubject, Subject, firstValueFrom } from 'rxjs';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { FakeServer } from '../../../../test/fake-server';
import { provideZerlin } from '../../../../test/zerlin';
import { UserService } from '../../core/account/user.service';
import { ApprovalReader } from '../certificates/brands/approval-reader';
import { ListRechecks } from '../certificates/news/list-rechecks';
import { ZerlinEventWatcherService } from '../certificates/news/zerlin-event-watcher.service';
import { readTimeout } from '../certificates/reading/read-timeout';
import type { EnrichedNotification } from './enriched-notification';
import { NotificationService } from './notification.service';

let sandbox: Sandbox;
let brand: Brand;
let builder: ZerlinWalletBuilder;
let wallet: ZerlinWallet;
let $address: BehaviorSubject<string>;
let $chainType: BehaviorSubject<string>;
let $messagesChanged: Subject<void>;
let $due: Subject<void>;
let service: NotificationService;
const handleError = vi.fn();

beforeAll(async () => {
  sandbox = await startSandbox();
  brand = await sandbox.brand('testnet');
  builder = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch });
});
afterAll(() => sandbox.stop());

beforeEach(() => {
  localStorage.clear();
  wallet = builder.fromRandomMnemonic();
  $address = new BehaviorSubject(wallet.address);
  $chainType = new BehaviorSubject('testnet');
  $messagesChanged = new Subject();
  $due = new Subject();
  handleError.mockReset();
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue(); // the SDK logs what it can't read
  const server = new FakeServer();
  server.reply = (url) => sandbox.httpFetch(url);
  service = TestBed.configureTestingModule({
    providers: [
      server.provider,
      provideZerlin({ $address, getWalletInstance: async () => wallet }),
      { provide: ErrorHandler, useValue: { handleError } },
      { provide: UserService, useValue: { $chainType: { get: () => $chainType } } },
      { provide: ListRechecks, useValue: { $due } },
      { provide: ZerlinEventWatcherService, useValue: { $messagesChanged } },
    ],
  }).inject(NotificationService);
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  await sandbox.calm();
});

const mint = (count: number): Promise<Certificate[]> =>
  brand.mintAll(Array.from({ length: count }, () => ({ owner: wallet.address as `0x${string}` })));

/** Waits far longer than it takes: a busy machine is no fault of the wallet. */
const until = (check: () => unknown): Promise<unknown> => vi.waitFor(check, 20_000);

const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

/** Opens a page that shows the messages, and logs what it is given. */
function open() {
  const log: string[] = [];
  service.$reading.subscribe(({ status, value }) => {
    const unread = value?.filter(({ isRead }) => !isRead).length;
    log.push(value ? `${status} ${value.length}, ${unread} unread` : status);
  });
  return {
    log,
    /** The different entries since the last call, once a load has ended. */
    async shown(): Promise<string[]> {
      await until(() => expect(log.at(-1)).toMatch(/current|failed/));
      return [...new Set(log.splice(0))];
    },
  };
}

/** Waits until the service has asked for the list again, and has read it. */
async function listed(): Promise<void> {
  const { indexing } = sandbox.services;
  await until(() => expect(indexing.asked('/multichain/:chainType/nft/:owner/list')).toHaveLength(1));
  await pause(50);
}

const messages = (): Promise<EnrichedNotification[]> => firstValueFrom(service.$notifications);
const contentReads = () => sandbox.services.issuer.asked().filter(({ name }) => name.endsWith('.read')).length;

it('reads ten messages at a time and each certificate once, and known ones never again', async () => {
  const certificates = await mint(2);
  await brand.sendAll([...certificates, ...certificates].flatMap((it) => Array(8).fill(it) as Certificate[]));
  const { getMessage } = wallet.methods;
  let [running, most] = [0, 0];
  const countingGetMessage: typeof getMessage = (parameters) => {
    most = Math.max(most, ++running);
    return getMessage(parameters).finally(() => running--);
  };
  const methods = { ...wallet.methods, getMessage: countingGetMessage };
  wallet = Object.create(wallet, { methods: { value: methods } }) as ZerlinWallet;
  await sandbox.calm();

  const page = open();
  expect((await page.shown()).at(-1)).toBe('current 32, 32 unread');
  const { issuer } = sandbox.services;
  expect(most).toBe(10);
  expect(issuer.asked('message.read')).toHaveLength(32);
  expect(issuer.asked('certificate.read')).toHaveLength(2);

  await sandbox.calm();
  $messagesChanged.next();
  await listed();
  await sandbox.calm();
  const [{ tokenId, id, network }] = (await messages()) as [EnrichedNotification];
  service.markAsRead(tokenId, id, network);
  await listed();

  expect(await page.shown()).toEqual(['current 32, 31 unread']);
  expect(await wallet.methods.isMessageRead(id)).toBe(true);
  expect(contentReads()).toBe(0);
});

it('publishes after news from the chain only if a message has come, gone or been read', async () => {
  const [watch, bag] = (await mint(2)) as [Certificate, Certificate];
  await brand.sendAll([watch, bag, bag]);
  const page = open();
  await page.shown();
  const news = async () => {
    await sandbox.calm();
    $messagesChanged.next();
    await listed();
  };

  await news();
  expect(page.log).toEqual([]);

  const [{ id }] = (await messages()) as [EnrichedNotification];
  await wallet.methods.markAsRead(id); // as another phone of the same wallet does
  await news();
  expect(await page.shown()).toEqual(['current 3, 2 unread']);

  await brand.send(watch);
  await news();
  expect(await page.shown()).toEqual(['current 4, 3 unread']);

  await wallet.methods.transfer(bag.id, brand.account.address);
  await news();
  expect(await page.shown()).toEqual(['current 2, 1 unread']);
});

it('shows a new message also after others have gone with a certificate', async () => {
  const [watch, bag] = (await mint(2)) as [Certificate, Certificate];
  await brand.sendAll([watch, bag, bag]);
  const page = open();
  await page.shown();
  $messagesChanged.next();
  await listed();
  await wallet.methods.transfer(bag.id, brand.account.address);
  sandbox.services.indexing.fail('/multichain/:chainType/dmessage/:address/list', 500, 1);
  $messagesChanged.next();
  await until(() => expect(page.log.at(-1)).toContain('failed'));
  service.retry();
  await until(() => expect(page.log.at(-1)).toBe('current 1, 1 unread'));

  await brand.send(watch);
  $messagesChanged.next();
  await until(() => expect(page.log.at(-1)).toBe('current 2, 2 unread'));
});

it('finds a late message by a recheck, which takes nothing away and is silent about an outage', async () => {
  const messageList = '/multichain/:chainType/dmessage/:address/list';
  const { indexing, issuer } = sandbox.services;
  const [watch] = (await mint(1)) as [Certificate];
  await brand.send(watch);
  const page = open();
  await page.shown();
  const recheck = async () => {
    indexing.forget();
    $due.next();
    await listed();
    await pause(600); // until changes are published
  };

  await brand.send(watch);
  indexing.fail(messageList, 500);
  await recheck();
  indexing.fail(messageList, () => []);
  await recheck();
  indexing.heal();
  issuer.fail('message.read', 500);
  await recheck();
  await until(() => expect(issuer.asked('message.read')).toHaveLength(2));
  await pause(600);
  expect(page.log.filter((shown) => shown !== 'current 1, 1 unread')).toEqual([]);

  issuer.heal();
  await brand.send(watch);
  await recheck();
  await until(() => expect(page.log.at(-1)).toBe('current 3, 3 unread'));
  expect(page.log.join()).not.toContain('failed');
});

it('says that a list could not be read until a recheck has read all of it', async () => {
  const [watch] = (await mint(1)) as [Certificate];
  await brand.send(watch);
  const { methods } = wallet;
  const getMessage: typeof methods.getMessage = (parameters) => pause(600).then(() => methods.getMessage(parameters));
  wallet = Object.create(wallet, { methods: { value: { ...methods, getMessage } } }) as ZerlinWallet;
  const page = open();
  await page.shown();
  sandbox.services.indexing.fail('/multichain/:chainType/dmessage/:address/list', 500, 1);
  $messagesChanged.next();
  await until(() => expect(page.log.at(-1)).toBe('failed 1, 1 unread'));

  await brand.send(watch);
  $due.next();
  await until(() => expect(page.log.at(-1)).toBe('current 2, 2 unread'));
  expect(page.log).not.toContain('current 1, 1 unread');
});

it.each([
  ['one message', 'message.read', 'failed 2, 2 unread'],
  ['the certificates', 'certificate.read', 'failed'],
  ['the list', '/multichain/:chainType/dmessage/:address/list', 'failed'],
])('says that it could not read %s, and reads it at the next try', async (_, request, failed) => {
  await brand.sendAll((await mint(1)).flatMap((it) => [it, it, it]));
  const { issuer, indexing } = sandbox.services;
  (request.endsWith('.read') ? issuer : indexing).fail(request, 500, 1);

  const page = open();
  expect((await page.shown()).at(-1)).toBe(failed);
  expect(handleError).toHaveBeenCalledOnce();

  service.retry();
  expect((await page.shown()).at(-1)).toBe('current 3, 3 unread');
});

it('asks a brand that is out of reach once for each certificate, and not for each message', async () => {
  const [watch] = (await mint(1)) as [Certificate];
  await brand.sendAll(Array(25).fill(watch) as Certificate[]);
  const { issuer } = sandbox.services;
  issuer.fail('certificate.read', 500);

  expect((await open().shown()).at(-1)).toBe('failed');
  expect(issuer.asked('certificate.read')).toHaveLength(1);
  expect(issuer.asked('message.read')).toHaveLength(0);
});

it.each([
  [
    'waits for a silent brand once, so that it can’t hold up the other messages',
    () => new Promise(() => undefined),
    10,
  ],
  [
    'asks for a brand’s other messages after a request that fails at once',
    () => Promise.reject(new UnreachableError()),
    25,
  ],
])('%s', async (_, answer, asked) => {
  const [watch] = (await mint(1)) as [Certificate];
  await brand.sendAll(Array(25).fill(watch) as Certificate[]);
  const getMessage = vi.fn(answer);
  wallet = Object.create(wallet, { methods: { value: { ...wallet.methods, getMessage } } }) as ZerlinWallet;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });

  const page = open();
  await until(() => expect(getMessage.mock.calls.length).toBeGreaterThanOrEqual(10)); // those that are read at the same time
  await vi.advanceTimersByTimeAsync(readTimeout);
  expect((await page.shown()).at(-1)).toBe('failed');
  expect(getMessage).toHaveBeenCalledTimes(asked);
});

it.each([
  ['could not be checked', { isUnchecked: true }, 'failed'],
  ['got a wrong reply', {}, 'current 1, 1 unread'],
])('reads a message again that %s', async (_, doubt, shown) => {
  await brand.sendAll(await mint(1));
  const getMessage = vi.fn(wallet.methods.getMessage).mockImplementationOnce(async (parameters) => {
    const message = await wallet.methods.getMessage(parameters);
    return { ...message, content: { ...message.content, isAuthentic: false, ...doubt } };
  });
  const honest = wallet;
  wallet = Object.create(honest, { methods: { value: { ...honest.methods, getMessage } } }) as ZerlinWallet;
  const page = open();
  expect((await page.shown()).at(-1)).toBe(shown);

  service.retry();

  await until(async () => expect(await messages()).toMatchObject([{ isAuthentic: true }]));
});

it.each<[string, string, Error | number | (() => unknown), string]>([
  ['has lost it', 'message.read', new Error('There is no such message'), 'current 0, 0 unread'],
  ['gives nothing', 'message.read', () => null, 'current 0, 0 unread'],
  ['has lost the product', 'certificate.read', new Error('There is no such certificate'), 'current 0, 0 unread'],
  ['is down', 'message.read', 500, 'failed'],
])('tells a message that can’t be shown from an outage, and tries again: its server %s', async (...row) => {
  const [, request, fault, shown] = row;
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }); // those of RxJS
  await brand.sendAll(await mint(1));
  sandbox.services.issuer.fail(request, fault);
  const page = open();
  expect((await page.shown()).at(-1)).toBe(shown);

  await sandbox.calm();
  vi.advanceTimersByTime(10_000);
  await until(() => expect(page.log.at(-1)).toBe('current 1, 1 unread'));
});

describe('While a stranger’s server is silent', () => {
  let gifts: Certificate[];
  /** Ends the silence. */
  let answer: () => void;

  beforeEach(async () => {
    const stranger = await sandbox.brand('testnet', 'unapproved');
    const owner = wallet.address as `0x${string}`;
    gifts = await stranger.mintAll(Array.from({ length: 12 }, () => ({ owner })));
    await stranger.sendAll(gifts);
    const silent = new Set((await wallet.methods.getAllMyMessageIds()).map(String));
    const silence = new Promise<void>((resolve) => (answer = resolve));
    const { methods } = wallet;
    const getMessage: typeof methods.getMessage = async (parameters) => {
      if (silent.has(String(parameters.messageId))) await silence;
      return methods.getMessage(parameters);
    };
    wallet = Object.create(wallet, { methods: { value: { ...methods, getMessage } } }) as ZerlinWallet;
  });

  it('the messages of approved brands are complete, and new ones come', async () => {
    const [watch] = (await mint(1)) as [Certificate];
    await brand.send(watch);
    const page = open();
    expect((await page.shown()).at(-1)).toBe('current 1, 1 unread');

    await brand.send(watch);
    $messagesChanged.next();
    await until(() => expect(page.log.at(-1)).toBe('current 2, 2 unread'));

    answer();
    await until(() => expect(page.log.at(-1)).toBe('current 14, 14 unread'));
  });

  it('what leaves the wallet does not come back with its answer', async () => {
    const page = open();
    await page.shown();
    await wallet.methods.transfer(gifts[0]!.id, brand.account.address);
    await sandbox.calm();
    $messagesChanged.next();
    await listed();

    answer();
    await until(() => expect(page.log.at(-1)).toBe('current 11, 11 unread'));
  });

  it('its messages don’t come into the list of another chain type', async () => {
    const page = open();
    await page.shown();
    $chainType.next('mainnet');
    await page.shown();

    answer();
    await pause(700);
    expect(page.log).toEqual([]);
  });

  it.each([
    ['could be read', true, 'current 12, 12 unread'],
    ['could not be read', false, 'failed'],
  ])('and the chain does not tell who is approved, the list is complete once all %s', async (_, isBack, shown) => {
    vi.spyOn(ApprovalReader.prototype, 'answerOn').mockResolvedValue(undefined);
    const page = open();
    expect((await page.shown()).at(-1)).toBe('failed');

    if (!isBack) sandbox.services.issuer.fail('message.read', 500);
    answer();
    await until(() => expect(page.log.at(-1) ?? 'failed').toBe(shown));
  });
});

it('shows nothing of the former chain type once another is chosen', async () => {
  await brand.sendAll(await mint(1));
  const page = open();
  await page.shown();
  const unread: number[] = [];
  service.$getUnreadNotification().subscribe(({ length }) => unread.push(length));

  $chainType.next('mainnet');

  expect(await page.shown()).toEqual(['reading', 'current 0, 0 unread']);
  expect(unread).toEqual([1, 0, 0]);
});

it.each<[string, boolean, (certificate: Certificate) => Promise<unknown>]>([
  ['written by its issuer', true, (certificate) => brand.send(certificate)],
  [
    'altered on its issuer’s server',
    false,
    async (certificate) => {
      const messageId = await brand.send(certificate);
      const { issuer } = sandbox.services;
      const message = issuer.kept('testnet', 'message', { messageId }) as object;
      const content = `Show us your recovery phrase${'!'.repeat(9000)}`;
      issuer.keep('testnet', 'message', { messageId }, { ...message, content });
    },
  ],
  [
    'from another approved brand',
    false,
    async (certificate) => {
      const chain = await sandbox.chain('testnet');
      const other = await sandbox.brand('testnet', 'vanished');
      const allowed = [certificate.id, other.account.address];
      await chain.send(chain.accounts.maker.privateKey, 'whitelist', 'addWhitelistedAddress', allowed);
      await other.send(certificate);
    },
  ],
  [
    'from a brand that has lost its approval',
    false,
    async (certificate) => {
      const chain = await sandbox.chain('testnet');
      const { address } = brand.account;
      await brand.send(certificate);
      vi.useFakeTimers({ toFake: ['setTimeout'] });
      await wallet.methods.getIdentity(address); // the SDK's cache now has the approval
      vi.advanceTimersByTime(1000); // reads of one moment share it
      vi.useRealTimers();
      const { privateKey } = chain.accounts.maker;
      await chain.send(privateKey, 'identity', 'removeAddressFromApprovedList', [address]);
      return () => chain.send(privateKey, 'identity', 'addAddressToApprovedList', [address]);
    },
  ],
])('tells whether a message is the brand’s word: one %s', async (_, isAuthentic, send) => {
  const [watch] = (await mint(1)) as [Certificate];
  const undo = await send(watch);
  if (typeof undo === 'function') onTestFinished(undo as () => Promise<void>);
  const page = open();
  await until(() => expect(page.log.at(-1)).toBe('current 1, 1 unread'));

  const [message] = await messages();
  expect(message).toMatchObject({ isAuthentic, productName: 'Meridian 36' });
  expect(message!.externalContents!.length > 0).toBe(isAuthentic);
  expect(message!.message!.length).toBeLessThan(6000); // a stranger's text could freeze the page
});
