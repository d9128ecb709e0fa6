import { Location } from '@angular/common';
import { provideLocationMocks, type SpyLocation } from '@angular/common/testing';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BehaviorSubject, Subject, firstValueFrom } from 'rxjs';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { partiesDouble } from '../../../../test/parties';
import { address } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { environment } from '../../../environments/environment';
import { AuthJWTService } from '../../core/account/auth-jwt.service';
import { UserService } from '../../core/account/user.service';
import { encryptWithPassphrase } from '../../core/helpers/passphrase-cipher';
import { AppResume } from '../../core/native/app-resume';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { CertificateReader } from '../certificates/reading/certificate-reader.service';
import { ConnectedApps } from '../dapps/connected-apps.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { DemoPassportService } from './demo-passport.service';
import { HandleLinkService } from './handle-link.service';

const certificate = { content: { data: {} }, owner: {}, issuer: { identity: { address: '0xabcd' } } };

function setUp() {
  const ownerOf = vi.fn(async () => '0x1234');
  const wallet = {
    address,
    ...partiesDouble(ownerOf, async () => ''),
    utils: { readLink, findChainFromHostname: () => undefined },
    methods: {
      createWalletAccessToken: async () => 'token',
      createActionZerlinAccessTokenLink: async (url: string) => `${url}?zerlinAccessToken=token`,
    },
  };
  const [navigateForward, logEvent, toastMessage, onScanProcessed] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const readAhead = vi.fn<() => Promise<Partial<typeof certificate>>>(async () => certificate);
  const begin = vi.fn(async () => undefined);
  const chainType = new BehaviorSubject('mainnet');
  const connect = vi.fn<(uri: string) => Promise<boolean>>();
  const app = { $pause: new Subject<void>(), $resume: new Subject<void>() };
  const dialogs = new FakeDialogs();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter(['tab', 'faq'].map((path) => ({ path, loadChildren: () => [] }))),
      provideLocationMocks(),
      provideTranslateService(),
      provideZerlin({ getWalletInstance: async () => wallet }),
      dialogs.provider,
      { provide: AppResume, useValue: app },
      { provide: AuthJWTService, useValue: { authJwtGetter: () => Promise.reject(new Error('No captcha script')) } },
      { provide: CertificateReader, useValue: { begin, readAhead } },
      { provide: ConnectedApps, useValue: { connect } },
      { provide: EventLoggerService, useValue: { logEvent } },
      { provide: NavController, useValue: { navigateForward: (url: string) => navigateForward(url) as unknown } },
      { provide: ToasterService, useValue: { toastMessage } },
      {
        provide: UserService,
        useValue: { $chainType: { get: () => chainType, set: (it: string) => chainType.next(it) } },
      },
    ],
  });
  const links = TestBed.inject(HandleLinkService);
  const http = TestBed.inject(HttpTestingController);
  const handle = (link: string) => firstValueFrom(links.handleLink(link, onScanProcessed));
  const request = (url: string) => vi.waitFor(() => http.expectOne(url), 5000);
  return {
    links,
    http,
    handle,
    request,
    navigateForward,
    logEvent,
    toastMessage,
    onScanProcessed,
    begin,
    readAhead,
    ownerOf,
    connect,
    chainType,
    app,
    dialogs,
  };
}

function readLink(link: string) {
  const [id = '', passphrase] = link.split('/').at(-1)!.split(',');
  return { method: 'requestOwnership', certificateId: parseInt(id), passphrase };
}

it.each([
  ['is overtaken by another', () => Promise.resolve(false), []],
  ['fails', () => Promise.reject(new Error('No chunk')), [['Error.GenericMessage']]],
])('The loader is shown until the passport opens, and goes when its navigation %s', async (_how, navigate, toasts) => {
  const { links, navigateForward, toastMessage } = setUp();
  vi.spyOn(console, 'warn').mockReturnValue();
  const loader = TestBed.inject(LoaderService);
  navigateForward.mockImplementation(() => {
    expect(loader.isVisible).toBe(true);
    return navigate();
  });

  await links.openCertificate('com.zerlin.wallet://item/42');

  expect(navigateForward).toHaveBeenCalledOnce();
  expect(loader.isVisible).toBe(false);
  expect(toastMessage.mock.calls).toEqual(toasts);
});

it('The passphrase in a link that matches no route is not logged', async () => {
  const { links, navigateForward } = setUp();
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  warn.mockClear();
  navigateForward.mockRejectedValue(new Error("NG04002: 'tab/brand-list/product-detail/mainnet/12/k3y5ecret'"));

  await links.redirectWithFirstNavigation('/tab/brand-list/product-detail/mainnet/12/k3y5ecret');

  expect(warn).toHaveBeenCalled();
  expect(String(warn.mock.calls)).not.toContain('k3y5ecret');
});

it.each([
  ['if the page opens', '/tab', ['/faq', '/tab/brand-list/', '/tab'], []],
  ['not if its guard refuses', '/closed', ['/faq'], []],
  ['not if it is shown already', '/faq', ['/faq'], []],
  ['not if there is no such page', '/faq/xyz', ['/faq'], [['Scan.notReadable']]],
])('A link writes the collection into the history before its page, %s', async (_when, page, addresses, toasts) => {
  const { links, navigateForward, toastMessage } = setUp();
  vi.spyOn(console, 'warn').mockReturnValue();
  const router = TestBed.inject(Router);
  router.resetConfig([...router.config, { path: 'closed', canActivate: [async () => false], children: [] }]);
  await router.navigateByUrl('/faq');
  const navigated = vi.fn();
  navigateForward.mockImplementation((url: string) => router.navigateByUrl(url).finally(navigated));

  void links.redirectWithFirstNavigation(page);
  expect(TestBed.inject(Location).path()).toBe('/faq'); // the PIN may still be asked for

  await vi.waitFor(() => expect(navigated).toHaveBeenCalled());
  await vi.waitFor(() => expect(toastMessage.mock.calls).toEqual(toasts));
  expect((TestBed.inject(Location) as SpyLocation).urlChanges).toEqual(addresses);
});

describe('A link to a page', () => {
  const badge = '/tab/brand-list/poap-detail/qr-hash';

  it.each([
    ['https://badges.localhost/claim/faq123', `${badge}/faq123`, 'poapLink'],
    ['https://badges.localhost/claim/abc/?from=poster', `${badge}/abc`, 'poapLink'],
    ['https://badges.localhost/claim/a/b;c(d:e)', `${badge}/a%2Fb%3Bc%28d:e%29`, 'poapLink'],
    ['https://brand.example/faq?topic=1#top', '/faq?topic=1', 'inAppLink'],
    ['https://brand.example/faq/wc?uri=wc%3Aabc%402', '/faq/wc?uri=wc%3Aabc%402', 'inAppLink'],
    ['https://brand.example/faq?discount=20%off', '/faq?discount=20%25off', 'inAppLink'],
    ['https://brand.example/tab/pending/https%3A%2F%2Fa', '/tab/pending/mainnet/https%3A%2F%2Fa', 'inAppLink'],
    ['https://polygon.localhost/tab/pending/a%2Fb?c=1', '/tab/pending/polygon/a%2Fb?c=1', 'inAppLink'],
    ['https://polygon.localhost/tab/pending/testnet/a%2Fb', '/tab/pending/testnet/a%2Fb', 'inAppLink'],
  ])('%s opens %s, once subscribed', async (link, route, kind) => {
    const { links, navigateForward, logEvent, onScanProcessed } = setUp();

    const result = links.handleLink(link, onScanProcessed);
    expect(logEvent.mock.calls).toEqual([[`handleLink_${kind}`]]);
    expect(navigateForward).not.toHaveBeenCalled();

    expect(await firstValueFrom(result)).toBeTypeOf('string');
    expect(navigateForward.mock.calls).toEqual([[route]]);
    expect(onScanProcessed.mock.calls).toEqual([[{ shutdownCamera: true }]]);
  });
});

it.each([
  ['https://link.localhost/12,a%2Fb', 'mainnet/12/a%252Fb/requestOwnership'],
  ['https://link.localhost/12,a%20b', 'mainnet/12/a%20b/requestOwnership'],
  ['https://link.localhost/12,%C3%A9t%C3%A9%25.24%EB', 'mainnet/12/%C3%A9t%C3%A9%2525.24%25EB/requestOwnership'],
  ['https://polygon.localhost/12,a', 'polygon/12/a/requestOwnership'],
  ['https://link.localhost/12,', 'mainnet/12/undefined/requestOwnership'],
  ['com.zerlin.wallet://item/42', 'mainnet/42/undefined/notification'],
  ['com.zerlin.wallet://item/', undefined],
])('The certificate link %s opens %s', async (link, passport) => {
  const { links, navigateForward } = setUp();
  await links.openCertificate(link);
  expect(navigateForward.mock.calls).toEqual(passport ? [[`/tab/brand-list/product-detail/${passport}`]] : []);
});

describe('One link is handled at a time', () => {
  /** Starts to open a link whose certificate is still being read. */
  async function openSlowly() {
    const setting = setUp();
    const reply = new Subject<typeof certificate>();
    setting.readAhead.mockReturnValueOnce(firstValueFrom(reply));
    const opened = setting.links.openCertificate('https://link.localhost/11,slow');
    await vi.waitFor(() => expect(setting.readAhead).toHaveBeenCalled());
    return { ...setting, opened, reply, loader: TestBed.inject(LoaderService) };
  }

  const late: [string, (reply: Subject<typeof certificate>) => void][] = [
    ['is found', (reply) => reply.next(certificate)],
    ['can’t be checked', (reply) => reply.error(new Error('No reply'))],
  ];

  it.each(late)('and a newer one wins, though the older %s later', async (_what, answer) => {
    const { links, readAhead, opened, reply, navigateForward, toastMessage, loader } = await openSlowly();
    const newerReply = new Subject<typeof certificate>();
    readAhead.mockReturnValueOnce(firstValueFrom(newerReply));

    const openedNewer = links.openCertificate('https://link.localhost/12,fast');
    await opened;
    answer(reply);
    await vi.waitFor(() => expect(readAhead).toHaveBeenCalledTimes(2));
    expect([...navigateForward.mock.calls, ...toastMessage.mock.calls]).toEqual([]);
    expect(loader.isVisible).toBe(true);

    newerReply.next(certificate);
    await openedNewer;
    expect(navigateForward.mock.calls).toEqual([['/tab/brand-list/product-detail/mainnet/12/fast/requestOwnership']]);
  });

  it.each(late)('until a press of back, though it %s later', async (_what, answer) => {
    const { opened, reply, navigateForward, toastMessage, loader } = await openSlowly();

    loader.pressBack();
    expect(loader.isVisible).toBe(false);
    await opened;
    answer(reply);
    await new Promise((resolve) => setTimeout(resolve));
    expect([...navigateForward.mock.calls, ...toastMessage.mock.calls]).toEqual([]);
  });

  it('from the call on, though it starts later', async () => {
    const { links, opened, reply, navigateForward } = await openSlowly();
    const [$start, $never] = [new Subject<void>(), new Subject<void>()];

    const openedNewer = links.openCertificate('com.zerlin.wallet://item/42', $start);
    await opened;
    reply.next(certificate);
    $start.next();
    await openedNewer;
    expect(navigateForward).toHaveBeenCalledOnce();

    const unwanted = links.openCertificate('com.zerlin.wallet://item/43', $never);
    $never.complete();
    await unwanted;
    expect(navigateForward).toHaveBeenCalledOnce();
  });

  it('but waits while the PIN page is open, and then opens the last of them', async () => {
    const { links, http, navigateForward, dialogs } = setUp();
    const pinPage = TestBed.inject(IsAuthGuard).presentModalAndWaitAuth();
    const opened = ['https://shop.localhost/1', 'com.zerlin.wallet://item/42'].map((link) =>
      links.openCertificate(link),
    );
    await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalled(), { timeout: 20_000 });
    expect(navigateForward).not.toHaveBeenCalled();

    dialogs.close();
    await Promise.all([pinPage, ...opened]);
    expect(navigateForward).toHaveBeenCalledOnce();
    http.verify(); // the other one's site has got no login
  });

  it.each([
    ['a newer link', (links: HandleLinkService) => links.openCertificate('com.zerlin.wallet://item/42')],
    ['a press of back', async () => TestBed.inject(LoaderService).pressBack()],
  ])('and %s also ends the wait for a demo passport', async (_what, end) => {
    const { links, request } = setUp();
    const opened = TestBed.inject(DemoPassportService).getDemoPassport();
    const asked = await request(environment.demoPassportEndpoint);
    await end(links);
    expect(asked.cancelled).toBe(true);
    await opened;
  });

  it('and what a brand’s link may be is not looked up any more, nor opened as a web page', async () => {
    const { links, readAhead } = setUp();
    readAhead.mockReturnValue(new Promise(() => undefined));
    const tried = firstValueFrom(links.tryLink('https://link.localhost/11,slow'));
    await firstValueFrom(links.handleLink('com.zerlin.wallet://item/42'));
    expect(await tried).toBe(false);
  });
});

describe('Before its start, a link', () => {
  const words = 'legal winner thank year wave sausage worth useful legal winner thank yellow';

  it.each([
    ['https://polygon.localhost/12,sesame', { network: 'polygon', certificateId: 12, passphrase: 'sesame' }],
    ['https://link.localhost/proof/12,sesame', { network: 'mainnet', certificateId: 12, passphrase: 'sesame' }],
    ['https://brand.example/12,sesame', undefined],
    ['https://link.localhost/shop', undefined],
    ['https://link.localhost/faq/12,sesame', undefined],
    ['https://badges.localhost/claim/12,sesame', undefined],
    [`https://link.localhost/12,${words.replaceAll(' ', '+')}`, undefined],
    ['https://link.localhost/12,enc:5a', undefined],
    ['https://link.localhost/12,enc:5a?s=', undefined],
    [words, undefined],
  ])('%s is only read: %j', async (link, wanted) => {
    const { links, http, begin, readAhead, navigateForward, logEvent, toastMessage, chainType } = setUp();
    chainType.next('testnet');
    const error = vi.spyOn(console, 'error');

    const handling = links.handleLink(link, undefined, new Subject()).subscribe();
    await import('./certificate-link-resolver.service');
    await new Promise((resolve) => setTimeout(resolve));

    expect(begin.mock.calls).toEqual(wanted ? [[wanted]] : []);
    handling.unsubscribe();
    http.verify();
    for (const other of [readAhead, navigateForward, logEvent, toastMessage, error])
      expect(other).not.toHaveBeenCalled();
    expect(chainType.value).toBe('testnet');
  });

  it('is not even read once a newer one has arrived', async () => {
    const { links, begin } = setUp();
    const [older, newer] = [11, 12].map((id) =>
      links.handleLink(`https://link.localhost/${id},a`, undefined, new Subject()).subscribe(),
    );
    await vi.waitFor(() => expect(begin).toHaveBeenCalled());
    expect(begin.mock.calls).toEqual([[expect.objectContaining({ certificateId: 12 })]]);
    expect([older!.closed, newer!.closed]).toEqual([true, false]);
    newer!.unsubscribe();
  });
});

describe('A link that can’t be checked', () => {
  const link = 'https://link.localhost/12,sesame';
  const cutOff = () => Promise.reject(new Error('No reply'));

  function useClock() {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
  }

  function goOffline() {
    const $onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    onTestFinished(() => $onLine.mockRestore());
    window.dispatchEvent(new Event('offline'));
  }

  it.each([
    ['at its start', true],
    ['during its check', false],
  ])('because the phone is offline %s is given up soon', async (_when, isOfflineFirst) => {
    const { handle, readAhead, toastMessage } = setUp();
    readAhead.mockReturnValue(new Promise(() => undefined));
    useClock();
    if (isOfflineFirst) goOffline();
    const handled = expect(handle(link)).rejects.toThrow('Scan.notReadable');
    if (!isOfflineFirst) goOffline();

    await vi.advanceTimersByTimeAsync(1000);
    expect(toastMessage).not.toHaveBeenCalled(); // it may only change its network
    await vi.advanceTimersByTimeAsync(1000);
    await handled;
    expect(toastMessage.mock.calls).toEqual([['Scan.notChecked']]);
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  });

  it.each(['before', 'after', 'never'] as const)(
    'since the app was away is checked again on return (its failure comes: %s)',
    async (when) => {
      const { handle, readAhead, toastMessage, app } = setUp();
      const reply = new Subject<typeof certificate>();
      readAhead.mockReturnValueOnce(firstValueFrom(reply));
      const handled = handle(link);
      await vi.waitFor(() => expect(readAhead).toHaveBeenCalled());
      useClock();

      app.$pause.next();
      if (when === 'before') reply.error(new Error('No reply'));
      await vi.advanceTimersByTimeAsync(40_000);
      expect(readAhead).toHaveBeenCalledTimes(1);
      app.$resume.next();
      if (when === 'after') reply.error(new Error('No reply'));
      await vi.advanceTimersByTimeAsync(500);

      expect(await handled).toMatchObject({ certificateId: 12 });
      expect(toastMessage).not.toHaveBeenCalled();
    },
  );

  it('is checked again also if the app leaves once more, a moment after its return', async () => {
    const { handle, readAhead, toastMessage, app } = setUp();
    readAhead.mockImplementationOnce(cutOff).mockImplementationOnce(cutOff);
    const { classList } = document.documentElement;
    useClock();
    const handled = handle(link);
    app.$pause.next();
    app.$resume.next();
    await vi.advanceTimersByTimeAsync(200);
    app.$pause.next();
    classList.add('is-paused');
    await vi.advanceTimersByTimeAsync(5000);
    classList.remove('is-paused');
    app.$resume.next();
    await vi.advanceTimersByTimeAsync(500);

    expect(await handled).toMatchObject({ certificateId: 12 });
    expect(toastMessage).not.toHaveBeenCalled();
  });

  it('also on return is told of once', async () => {
    const { handle, readAhead, toastMessage, app } = setUp();
    readAhead.mockImplementation(cutOff);
    const handled = handle(link);
    app.$pause.next();
    app.$resume.next();
    await expect(handled).rejects.toThrow('Scan.notReadable');
    expect(readAhead).toHaveBeenCalledTimes(2);
    expect(toastMessage.mock.calls).toEqual([['Scan.notChecked']]);
  });
});

it("gives the certificate of a notification's link without reading it", async () => {
  const { handle, readAhead } = setUp();

  expect(await handle('com.zerlin.wallet://item/42')).toEqual({ certificateId: '42', method: 'notification' });
  expect(readAhead).not.toHaveBeenCalled();
});

describe('A WalletConnect URI', () => {
  const uri = 'wc:7f6e@2?relay-protocol=irn&symKey=5a';
  const late = (reply: boolean) => new Promise<boolean>((done) => setTimeout(() => done(reply), 100));

  it.each([
    ['has asked for a session', () => late(true), [], true],
    ['is silent, of which the user knows', () => late(false), [], false],
    [
      'can not be reached',
      () => late(true).then(() => Promise.reject(new Error('No relay'))),
      [['Scan.notChecked']],
      false,
    ],
  ])(
    'is handed over at the call, and frees loader and scanner once the app %s',
    async (_what, reply, toasts, asked) => {
      const { links, logEvent, toastMessage, onScanProcessed, connect } = setUp();
      const loader = TestBed.inject(LoaderService);
      vi.spyOn(console, 'warn').mockReturnValue();
      connect.mockImplementation(reply);

      const result = links.handleLink(`https://maker.example/wc?uri=${encodeURIComponent(uri)}`, onScanProcessed);
      await vi.waitFor(() => expect(connect.mock.calls).toEqual([[uri]]));
      const handled = firstValueFrom(result);
      expect(loader.isVisible).toBe(true);

      expect(await handled).toBe(false);
      expect(loader.isVisible).toBe(false);
      expect(logEvent.mock.calls).toEqual([['handleLink_walletConnect']]);
      expect(toastMessage.mock.calls).toEqual(toasts);
      expect(onScanProcessed.mock.calls).toEqual([[{ shutdownCamera: asked }]]);
    },
  );

  it('is refused by the web edition, which keeps no key', async () => {
    const { handle, toastMessage, connect } = setUp();
    vi.spyOn(TestBed.inject(WhatPlatformService), 'isPWA').mockReturnValue(true);

    expect(await handle(uri)).toBe(false);
    expect(toastMessage.mock.calls).toEqual([['Scan.notReadableInThisApp']]);
    expect(connect).not.toHaveBeenCalled();
  });
});

describe('A certificate link', () => {
  it('is decrypted first, and gets the network of its host', async () => {
    const { handle, onScanProcessed } = setUp();
    const encrypted = encryptWithPassphrase('sesame', environment.passphraseSecret);

    expect(await handle(`https://polygon.localhost/12,enc:${encrypted}`)).toEqual({
      method: 'requestOwnership',
      certificateId: 12,
      passphrase: 'sesame',
      network: 'polygon',
    });
    expect(onScanProcessed).not.toHaveBeenCalled();
  });

  it.each([
    ['a test network', 'https://testnet.localhost/12,sesame', 'mainnet', 'mainnet'],
    ['a test network', 'https://testnet.localhost/12,sesame', 'testnet', 'testnet'],
    ['a main network', 'https://polygon.localhost/12,sesame', 'testnet', 'mainnet'],
    ['an unknown host', 'https://brand.example/12,sesame', 'testnet', 'mainnet'],
  ])('on %s (%s) turns lists of the %s into those of the %s', async (_what, link, before, after) => {
    const { handle, chainType, readAhead } = setUp();
    chainType.next(before);

    readAhead.mockResolvedValueOnce({ ...certificate, content: {} as never });
    await handle(link);
    expect(chainType.value).toBe(before); // the passport will show nothing

    await handle(link);
    expect(chainType.value).toBe(after);
  });

  it.each([
    ['0xABCD', []],
    ['0x1234', [['Scan.notReadableInThisApp']]],
  ])('in an edition for the issuer %s: %j', async (issuer, toasts) => {
    const { handle, toastMessage } = setUp();
    const { authorizedIssuers } = environment;
    environment.authorizedIssuers = [issuer];
    onTestFinished(() => void (environment.authorizedIssuers = authorizedIssuers));

    await Promise.allSettled([handle('https://link.localhost/12,sesame')]);

    expect(toastMessage.mock.calls).toEqual(toasts);
  });

  it.each([
    ['has an owner', async () => '0x1234', 'Scan.notChecked'],
    ['is only reserved for this wallet', async () => address, 'Scan.notReadable'],
    ['does not exist', async () => '', 'Scan.notReadable'],
    ['is not known', () => Promise.reject(new Error('HTTP request failed')), 'Scan.notChecked'],
  ])('of which a part is missing, and which by the chain %s: %s', async (_what, answer, message) => {
    const { handle, readAhead, ownerOf, toastMessage } = setUp();
    readAhead.mockResolvedValue({ ...certificate, owner: undefined });
    ownerOf.mockImplementation(answer);

    await expect(handle('https://link.localhost/12,sesame')).rejects.toMatchObject({
      message: 'Scan.notReadable',
      cause: message,
    });
    expect(toastMessage.mock.calls).toEqual([[message]]);
  });

  it.each([' ', '\n', '\r\n'])('may end in %j', async (end) => {
    const { handle } = setUp();

    expect(await handle(` https://link.localhost/12,sesame${end}`)).toMatchObject({ passphrase: 'sesame' });
  });

  it.each([
    [404, 404, 'Scan.notReadable'],
    [500, 404, 'Scan.notChecked'],
    [503, 404, 'Scan.notChecked'],
    [401, 404, 'Scan.notChecked'],
    [404, 500, 'Scan.notChecked'],
    [new DOMException('Fetch is aborted', 'AbortError'), 404, 'Scan.notChecked'], // what an iPhone calls a timeout
    [new TypeError('Load failed'), 404, 'Scan.notReadable'], // a site that has nothing to do with the wallet
  ])('behind a short link whose server answers %s, and the resolver %i: %s', async (server, resolver, message) => {
    const { handle, request, toastMessage } = setUp();
    const status = (status: number) => ({ status, statusText: 'No' });

    const handled = expect(handle('https://brand.example/x')).rejects.toThrow('Scan.notReadable');
    const redirect = await request('https://brand.example/x?zerlinAccessToken=token');
    if (typeof server === 'number') redirect.flush('', status(server));
    else redirect.error(server as unknown as ProgressEvent);
    (await request(environment.partnersLinks)).flush('', status(resolver));
    await handled;

    expect(toastMessage.mock.calls).toEqual([[message]]);
  });

  it('is not followed any further once the caller has left', async () => {
    const { links, request, readAhead, toastMessage } = setUp();
    const handling = links.handleLink('https://brand.example/x').subscribe();
    const redirect = await request('https://brand.example/x?zerlinAccessToken=token');

    handling.unsubscribe();

    expect(redirect.cancelled).toBe(true);
    expect([...readAhead.mock.calls, ...toastMessage.mock.calls]).toEqual([]);
  });

  it("goes to the dispatcher with the captcha's failure code, and passes the scanner's callback on", async () => {
    const { handle, request, onScanProcessed } = setUp();
    const link = 'https://dispatch.localhost/x';

    const result = handle(link);
    (await request(`${link}?zerlinAccessToken=token`)).flush('', { status: 401, statusText: 'Unauthorized' });
    (await request(environment.partnersLinks)).flush({ method: 'proof', certificateId: 12 }); // incomplete
    const dispatch = await request(link);
    expect(dispatch.request.headers.get('authorization')).toBe('SOMETHING_FAILED');
    dispatch.flush({ deeplink: 'https://brand.example/faq' });

    expect(await result).toBe('https://brand.example/faq');
    expect(onScanProcessed.mock.calls).toEqual([[{ shutdownCamera: true }]]);
  });

  it.each(['/index.html', '//brand.example/x', 'file:///etc/hosts', 'ftp://dispatch.localhost/x'])(
    'sends no token to %s, which is no web address',
    async (link) => {
      const { handle, request, http } = setUp();

      const result = handle(link);
      (await request(environment.partnersLinks)).flush('', { status: 404, statusText: 'Not Found' });

      await expect(result).rejects.toThrow('Scan.notReadable');
      http.verify();
    },
  );
});

it('hides the loader after a failure, and repeats its toast only when the last has gone', async () => {
  const { handle, toastMessage, navigateForward } = setUp();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  for (const toasts of [1, 1, 2]) {
    await expect(handle('see /tab/pending/x')).rejects.toThrow('Scan.notReadable');
    expect(toastMessage).toHaveBeenCalledTimes(toasts);
    vi.advanceTimersByTime(1500);
  }
  expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  expect(navigateForward).not.toHaveBeenCalled();
});
