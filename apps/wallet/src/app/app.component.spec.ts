import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Platform, type AlertButton, type AlertOptions } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER, Subject, defer, merge, of, type Observable } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AppComponent } from './app.component';
import { UserService } from './core/account/user.service';
import { ZerlinService } from './core/account/zerlin.service';
import { Advertising } from './core/native/advertising';
import { AppResume } from './core/native/app-resume';
import { LaunchLinks, type DeepLinkLaunchData } from './core/native/launch-links';
import { NoScreenLockError } from './core/native/secure-storage';
import { NavigationService } from './core/platform/navigation.service';
import { StatusBarService } from './core/platform/status-bar.service';
import { WhatPlatformService } from './core/platform/what-platform.service';
import { EventLoggerService } from './core/reporting/event-logger.service';
import { BackupService } from './features/backup/backup.service';
import { ZerlinEventWatcherService } from './features/certificates/news/zerlin-event-watcher.service';
import { ZerlinBlockchainSyncService } from './features/certificates/owned/zerlin-blockchain-sync.service';
import { HandleLinkService } from './features/incoming-links/handle-link.service';
import { NotificationService } from './features/messages/notification.service';
import { ScanService } from './features/scan/scan.service';
import { SessionService } from './features/unlock/session.service';
import { WalletVersionService } from './shell/wallet-version.service';

vi.mock('@capacitor/splash-screen', () => ({ SplashScreen: { hide: async () => void asked.push('hide splash') } }));
vi.mock('./features/backup/lost-wallet-alert', () => {
  throw new Error('This code did not arrive');
});

/** The calls that the component made to its services, in order. */
let asked: string[];
let resumed: Subject<void>;
/** The sessions of the deep-link service after the first. */
let sessions: Subject<DeepLinkLaunchData>;

interface Situation {
  platform?: string;
  launch?: DeepLinkLaunchData;
  wallet?: Observable<string>;
  secureStorage?: () => Promise<void>;
  notifications?: () => void;
}

/** Starts the app with services that only record their calls. */
async function start(situation: Situation = {}) {
  const { platform = 'android', launch, wallet, secureStorage, notifications } = situation;
  const note =
    <T>(operation: string, answer?: () => T) =>
    (...options: unknown[]) => {
      asked.push([operation, ...options.map((option) => JSON.stringify(option))].join(' '));
      return answer?.();
    };
  const firstSession = defer(async () => {
    asked.push('link sessions');
    return launch ?? { '+clicked_branch_link': false };
  });
  const services = [
    [Advertising, { requestPermission: note('ask for tracking', async () => 3) }],
    [AppResume, { $pause: NEVER, $resume: resumed }],
    [BackupService, {}],
    [
      EventLoggerService,
      { init: note('analytics'), logEvent: note('log'), idfaRequestPermissionSuccess: note('tracking') },
    ],
    [HandleLinkService, { openCertificate: note('handle', async () => undefined) }],
    [LaunchLinks, { $session: merge(firstSession, sessions), $ownLink: NEVER }],
    [NavigationService, {}],
    [NotificationService, { init: note('notifications', notifications) }],
    [Platform, { ready: async () => 'dom', is: (name: string) => name === platform }],
    [ScanService, { init: note('scan') }],
    [SessionService, { resetSession: note('lock') }],
    [StatusBarService, { init: note('status bar') }],
    [
      UserService,
      {
        initSecureStorage: note('secure store', secureStorage ?? (async () => undefined)),
        incrementNumberOfAppLaunch: note('count launch', () => 'stored'),
      },
    ],
    [WalletVersionService, { check: note('check version') }],
    [WhatPlatformService, { isPWA: () => false, shouldBeMock: () => platform === 'browser' }],
    [ZerlinBlockchainSyncService, { syncWithBlockchain: note('sync') }],
    [ZerlinEventWatcherService, { initWatch: note('watch') }],
    [ZerlinService, { $walletInitialize: wallet ?? NEVER, $failed: NEVER, open: note('open wallet') }],
  ] as const;
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideTranslateService(),
      ...services.map(([provide, useValue]) => ({ provide, useValue })),
    ],
  });
  TestBed.runInInjectionContext(() => new AppComponent());
  await vi.advanceTimersByTimeAsync(0);
}

beforeEach(() => {
  asked = [];
  resumed = new Subject();
  sessions = new Subject();
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

describe('The start', () => {
  it('takes its steps in order, and the last ones when the wallet is there', async () => {
    const wallet = new Subject<string>();
    await start({ platform: 'ios', wallet });

    expect(asked).toEqual([
      'log "AppStart"',
      'ask for tracking',
      'lock',
      'secure store',
      'count launch',
      'status bar',
      'watch "stored"',
      'scan',
      'link sessions',
      'notifications {}', // with the promise that the question about tracking is answered
      'tracking 3',
      'analytics ',
      'log "appStart"',
    ]);

    asked = [];
    wallet.next('mainnet');
    wallet.next('testnet');
    await vi.dynamicImportSettled();
    expect(asked).toEqual(['hide splash', 'check version']);
  });

  it('hides the splash screen and opens the wallet when the first page is painted', async () => {
    await start();
    await vi.advanceTimersByTimeAsync(1000);
    expect(asked).not.toContain('open wallet');

    document.body.dispatchEvent(new Event('ionViewDidEnter'));
    await vi.advanceTimersByTimeAsync(100);
    expect(asked.slice(-2)).toEqual(['open wallet', 'hide splash']);
  });

  it('opens the wallet after a while when no page comes', async () => {
    await start();
    await vi.advanceTimersByTimeAsync(5000);
    expect(asked).toContain('open wallet');
  });

  it('leaves out in a browser what only phones have', async () => {
    await start({ platform: 'browser', wallet: of('mainnet') });
    await vi.advanceTimersByTimeAsync(60_000);

    expect(asked).toContain('open wallet');
    expect(asked).not.toContain('check version');
    expect(asked).not.toContain('hide splash');
  });

  it('shows the app after a while when no wallet can be opened', async () => {
    const wallet = new Subject<string>();
    await start({ wallet });
    expect(asked).not.toContain('hide splash');
    await vi.advanceTimersByTimeAsync(10_000);
    expect(asked).toContain('hide splash');

    wallet.next('mainnet');
    expect(asked.filter((each) => each === 'hide splash')).toHaveLength(1);
  });

  it('asks for a screen lock where there is none', async () => {
    const secureDevice = vi.fn(async () => undefined);
    const error = Object.assign(new NoScreenLockError('none'), { secureDevice });
    const alerts: AlertOptions[] = [];
    const starting = start({ secureStorage: () => Promise.reject(error) });
    TestBed.inject(ToasterService).alert$.subscribe((alert) => alerts.push(alert));
    await starting;
    await vi.advanceTimersByTimeAsync(60_000);

    expect(asked.filter((each) => each === 'hide splash')).toHaveLength(1);
    expect(alerts).toMatchObject([{ message: 'Error.androidNotSecured.message', backdropDismiss: false }]);
    void (alerts[0]!.buttons![0] as AlertButton).handler!(undefined);
    expect(secureDevice).toHaveBeenCalled();
  });

  it('tells when the secure store does not open, also without the code that explains it, and tries again', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const secureStorage = vi.fn(async () => undefined).mockRejectedValueOnce(new Error('no'));
    const alerts: AlertOptions[] = [];
    const starting = start({ secureStorage });
    TestBed.inject(ToasterService).alert$.subscribe((alert) => alerts.push(alert));
    await starting;

    await vi.waitFor(() => expect(alerts).toMatchObject([{ message: 'Pin.notReadable', backdropDismiss: false }]));
    void (alerts[0]!.buttons![0] as AlertButton).handler!(undefined);
    expect(secureStorage).toHaveBeenCalledTimes(2);
  });
});

it('takes part of the start again at each return to the app', async () => {
  await start();
  asked = [];

  resumed.next();
  expect(asked).toEqual(['log "onResume"']);
  await vi.advanceTimersByTimeAsync(100);
  resumed.next();
  await vi.advanceTimersByTimeAsync(400);
  expect(asked.slice(2)).toEqual(['secure store']);
  await vi.advanceTimersByTimeAsync(2499);
  expect(asked).not.toContain('sync true');
  await vi.advanceTimersByTimeAsync(101);
  expect(asked.filter((each) => each === 'sync true')).toHaveLength(2);
  expect(asked.filter((each) => each === 'secure store')).toHaveLength(2);
});

it('opens a link once, though the start failed after it had begun to listen', async () => {
  const launch = { '+clicked_branch_link': true, deeplink: 'https://norelle.example/12,a' };
  const notifications = () => {
    throw new Error('no');
  };
  await start({ launch, notifications });
  sessions.next(launch);
  await vi.dynamicImportSettled();
  expect(asked.filter((each) => each.startsWith('handle'))).toHaveLength(2);
});
