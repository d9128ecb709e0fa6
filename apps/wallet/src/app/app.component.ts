import { Component, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { StyleService, TranslationService } from '@zerlinprivate/wallet-shared-components/frame';
import { first } from 'rxjs';
import { UserService } from './core/account/user.service';
import { ZerlinService } from './core/account/zerlin.service';
import { setDateLocale } from './core/helpers/date-locale';
import { Advertising } from './core/native/advertising';
import { AppResume } from './core/native/app-resume';
import { Splash } from './core/native/splash';
import { TextSize } from './core/native/text-size';
import { firstPagePainted, firstScreenShown } from './core/platform/first-screen';
import { NavigationService } from './core/platform/navigation.service';
import { StatusBarService } from './core/platform/status-bar.service';
import { WhatPlatformService } from './core/platform/what-platform.service';
import { EventLoggerService } from './core/reporting/event-logger.service';
import { BackupService } from './features/backup/backup.service';
import { ZerlinEventWatcherService } from './features/certificates/news/zerlin-event-watcher.service';
import { ZerlinBlockchainSyncService } from './features/certificates/owned/zerlin-blockchain-sync.service';
import { HandleLaunchLinkService } from './features/incoming-links/handle-launch-link.service';
import { NotificationService } from './features/messages/notification.service';
import { ScanService } from './features/scan/scan.service';
import { SessionService } from './features/unlock/session.service';
import { WalletOpeningService } from './shell/wallet-opening.service';

/** Starts the app-wide services. The order matters. */
@Component({
  selector: 'app-root',
  standalone: false,
  templateUrl: './app.component.html',
  styleUrl: './app.component.scss',
})
export class AppComponent {
  private readonly advertising = inject(Advertising);
  private readonly appResume = inject(AppResume);
  private readonly blockchainSync = inject(ZerlinBlockchainSyncService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly eventWatcher = inject(ZerlinEventWatcherService);
  private readonly handleLaunchLinkService = inject(HandleLaunchLinkService);
  private readonly injector = inject(Injector);
  private readonly notifications = inject(NotificationService);
  private readonly platform = inject(Platform);
  private readonly router = inject(Router);
  private readonly scan = inject(ScanService);
  private readonly session = inject(SessionService);
  private readonly splash = inject(Splash);
  private readonly statusBar = inject(StatusBarService);
  private readonly style = inject(StyleService);
  private readonly textSize = inject(TextSize);
  private readonly translate = inject(TranslateService);
  private readonly translation = inject(TranslationService);
  private readonly user = inject(UserService);
  private readonly walletOpening = inject(WalletOpeningService);
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  constructor() {
    this.translate.onLangChange.subscribe(({ lang }) => (document.documentElement.lang = lang));
    this.translate.setFallbackLang(this.translation.defaultLanguage);
    this.translate.use(this.translation.pickLanguageAccordingToUserLanguages());
    inject(BackupService); // signs out of the drive whenever the session locks
    inject(NavigationService); // injected here so that it records the history from the first page on
    void this.textSize.follow();
    void this.initializeApp();
    void this.openWalletBehindFirstPage();
    this.setCustomThemeForSharedComponents();
  }

  /** Awaits only the platform; everything after that runs in parallel. */
  async initializeApp(): Promise<void> {
    this.coverSecretsInBackground();
    this.appResume.$resume.subscribe(() => this.resume());
    this.zerlin.$failed.subscribe(({ error, retry }) => void this.walletOpening.explainFailure(error, retry));
    try {
      await this.platform.ready();
      this.eventLogger.logEvent('AppStart');
      const trackingAnswered = this.askForTracking();
      this.session.resetSession();
      void this.walletOpening.openSecureStorage();
      const isStoring = this.user.incrementNumberOfAppLaunch();
      this.statusBar.init();
      this.eventWatcher.initWatch(isStoring);
      setDateLocale(this.translate.getCurrentLang()!).catch((error: unknown) => console.warn('English dates', error));
      this.scan.init();
      this.branchInit();
      void this.notifications.init(trackingAnswered);
      this.finishStartWithWallet();
    } catch (error) {
      console.error(error);
      void this.checkVersion();
      this.scan.init();
      void this.splash.hide();
      this.branchInit();
    }
    if (this.whatPlatform.isPWA()) return; // it holds no key that another app could ask for
    await firstScreenShown(this.router);
    const { ConnectedApps } = await import('./features/dapps/connected-apps.service');
    this.injector.get(ConnectedApps).start();
  }

  /** Handles the links that launch or resume the app. A start that fails late calls it a second time. */
  branchInit(): void {
    this.handleLaunchLinkService.init();
  }

  /** Opens a link as if it had launched the app. */
  handleBranchLink(link: string): void {
    this.handleLaunchLinkService.open(link);
  }

  /** Passes the app's fonts and colours to the shared components, which have CSS variables of their own. */
  setCustomThemeForSharedComponents(): void {
    const page = getComputedStyle(document.documentElement);
    this.style.setLibraryTheme({
      fonts: { title: page.getPropertyValue('--font-title'), text: page.getPropertyValue('--font-text') },
      colors: {
        primary: page.getPropertyValue('--color-bg-primary'),
        secondary: page.getPropertyValue('--color-bg-secondary'),
        action: page.getPropertyValue('--color-action-primary'),
      },
    });
  }

  /** The phone's app switcher keeps a picture of the page. What it must not show is invisible under `is-paused`. */
  private coverSecretsInBackground(): void {
    const { classList } = document.documentElement;
    this.appResume.$pause.subscribe(() => classList.add('is-paused'));
    this.appResume.$resume.subscribe(() => classList.remove('is-paused'));
  }

  private resume(): void {
    this.eventLogger.logEvent('onResume');
    setTimeout(() => {
      void this.walletOpening.reopenSecureStorage();
      setTimeout(() => this.blockchainSync.syncWithBlockchain(true), 2500);
    }, 500);
  }

  /** Settles once the user has answered, on Android at once. Never rejects. */
  private async askForTracking(): Promise<void> {
    if (!this.platform.is('ios') || this.whatPlatform.shouldBeMock()) return;
    try {
      this.eventLogger.idfaRequestPermissionSuccess(await this.advertising.requestPermission());
    } catch (error) {
      this.eventLogger.idfaRequestPermissionFailure(error);
    }
  }

  /** The first page needs neither the SDK nor a network, so the splash screen does not wait for them. */
  private async openWalletBehindFirstPage(): Promise<void> {
    await firstPagePainted(this.translate);
    if (this.whatPlatform.isPWA()) await firstScreenShown(this.router); // its passport was read without the wallet
    this.zerlin.open();
    // Android can lose this call. Its splash screen then goes after 10 s, as capacitor.config.json says.
    if (!this.whatPlatform.shouldBeMock()) await this.splash.hide();
  }

  private async checkVersion(): Promise<void> {
    const { WalletVersionService } = await import('./shell/wallet-version.service');
    await this.injector.get(WalletVersionService).check();
  }

  private finishStartWithWallet(): void {
    if (this.whatPlatform.shouldBeMock()) return;
    this.zerlin.$walletInitialize.pipe(first()).subscribe(() => {
      void this.checkVersion();
      void this.splash.hide();
    });
  }
}
