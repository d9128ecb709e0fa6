import { Component, ErrorHandler, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { StyleService, ToasterService, TranslationService } from '@zerlinprivate/wallet-shared-components/frame';
import { first, firstValueFrom, timer, type Observable, type Subscription } from 'rxjs';
import { UserService } from './core/account/user.service';
import { ZerlinService } from './core/account/zerlin.service';
import { setDateLocale } from './core/helpers/date-locale';
import { Advertising } from './core/native/advertising';
import { AppResume } from './core/native/app-resume';
import { LaunchLinks, type DeepLinkLaunchData } from './core/native/launch-links';
import { NoScreenLockError } from './core/native/secure-storage';
import { Splash } from './core/native/splash';
import { TextSize } from './core/native/text-size';
import { firstPagePainted, firstScreenShown } from './core/platform/first-screen';
import { NavigationService } from './core/platform/navigation.service';
import { StatusBarService } from './core/platform/status-bar.service';
import { WhatPlatformService } from './core/platform/what-platform.service';
import { EventLoggerService } from './core/reporting/event-logger.service';
import { BackupService } from './features/backup/backup.service';
import { ZerlinBlockchainSyncService } from './features/certificates/zerlin-blockchain-sync.service';
import { ZerlinEventWatcherService } from './features/certificates/zerlin-event-watcher.service';
import { isWcDummyLink } from './features/dapps/wallet-connect-link';
import { HandleInappLinkService } from './features/incoming-links/handle-inapp-link.service';
import { HandleLinkService } from './features/incoming-links/handle-link.service';
import { loggableLink } from './features/incoming-links/loggable-link';
import { NotificationService } from './features/messages/notification.service';
import { ScanService } from './features/scan/scan.service';
import { SessionService } from './features/unlock/session.service';
import { WalletVersionService } from './shell/wallet-version.service';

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
  private readonly errorHandler = inject(ErrorHandler);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly eventWatcher = inject(ZerlinEventWatcherService);
  private readonly handleLinkService = inject(HandleLinkService);
  private readonly inAppLinks = inject(HandleInappLinkService);
  private readonly injector = inject(Injector);
  private readonly launchLinks = inject(LaunchLinks);
  private readonly notifications = inject(NotificationService);
  private readonly platform = inject(Platform);
  private readonly router = inject(Router);
  private readonly scan = inject(ScanService);
  private readonly session = inject(SessionService);
  private readonly splash = inject(Splash);
  private readonly statusBar = inject(StatusBarService);
  private readonly style = inject(StyleService);
  private readonly textSize = inject(TextSize);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly translation = inject(TranslationService);
  private readonly user = inject(UserService);
  private readonly walletVersion = inject(WalletVersionService);
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  private isSplashShown = true;
  /** The user was sent to the phone's settings, and is asked again if they return without a screen lock. */
  private isSettingScreenLock = false;
  private linkSessions?: Subscription;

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
    this.appResume.$resume.subscribe(() => this.resume());
    this.zerlin.$failed.subscribe(({ error, retry }) => void this.explainFailure(error, retry));
    try {
      await this.platform.ready();
      this.eventLogger.logEvent('AppStart');
      void this.askForTracking();
      this.session.resetSession();
      void this.openSecureStorage();
      const isStoring = this.user.incrementNumberOfAppLaunch();
      this.statusBar.init();
      this.eventWatcher.initWatch(isStoring);
      void setDateLocale(this.translate.getCurrentLang()!);
      this.scan.init();
      this.branchInit();
      void this.notifications.init();
      this.finishStartWithWallet();
    } catch (error) {
      console.error(error);
      void this.walletVersion.check();
      this.scan.init();
      void this.hideSplash();
      this.branchInit();
    }
    if (this.whatPlatform.isPWA()) return; // it holds no key that another app could ask for
    await firstScreenShown(this.router);
    const { ConnectedApps } = await import('./features/dapps/connected-apps.service');
    this.injector.get(ConnectedApps).start();
  }

  /** Handles the links that launch or resume the app. A start that fails late calls it a second time. */
  branchInit(): void {
    let isStart = true;
    this.linkSessions ??= this.launchLinks.$session.subscribe((launch) => {
      void this.eventLogger.init(launch.userId);
      if (isStart) this.eventLogger.logEvent('appStart');
      isStart = false;
      this.openLaunchLink(launch);
    });
  }

  handleBranchLink(link: string, $start?: Observable<unknown>): void {
    this.handleLinkService.openCertificate(link, $start).catch((error: unknown) => {
      const isRefusal = error instanceof Error && error.message === 'Scan.notReadable'; // the user has been told
      if (!isRefusal) this.errorHandler.handleError(error);
    });
  }

  /** The shared components can't read the page's theme themselves. */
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

  private openLaunchLink(launch: DeepLinkLaunchData): void {
    const plainLink = launch['+non_branch_link'];
    if (launch['+clicked_branch_link'] && launch.deeplink) {
      this.logLink('deeplink_branchio', launch.deeplink);
      this.handleBranchLink(launch.deeplink);
    } else if (plainLink) {
      this.logLink('deeplink_native', plainLink);
      if (isWcDummyLink(plainLink)) return;
      this.handleBranchLink(plainLink, timer(250));
    }
  }

  private logLink(event: string, link: string): void {
    this.eventLogger.logEvent(event, { link: loggableLink(link, this.inAppLinks.leadsToPage(link)) });
  }

  private resume(): void {
    this.eventLogger.logEvent('onResume');
    setTimeout(() => {
      void (this.isSettingScreenLock ? this.openSecureStorage() : this.user.initSecureStorage());
      setTimeout(() => this.blockchainSync.syncWithBlockchain(true), 2500);
    }, 500);
  }

  private async askForTracking(): Promise<void> {
    if (!this.platform.is('ios') || this.whatPlatform.shouldBeMock()) return;
    try {
      this.eventLogger.idfaRequestPermissionSuccess(await this.advertising.requestPermission());
    } catch (error) {
      this.eventLogger.idfaRequestPermissionFailure(error);
    }
  }

  private async openSecureStorage(): Promise<void> {
    this.isSettingScreenLock = false;
    try {
      await this.user.initSecureStorage();
    } catch (error) {
      if (error instanceof NoScreenLockError) await this.askForScreenLock(error);
      else await this.explainFailure(error, () => void this.openSecureStorage());
    }
  }

  /** Hardly anybody ever sees the alert, so it is loaded on first use. */
  private async explainFailure(error: unknown, retry: () => void): Promise<void> {
    console.warn('The wallet can’t be opened', error);
    void this.hideSplash(); // it may still cover the alert
    try {
      const { LostWalletAlert } = await import('./features/backup/lost-wallet-alert');
      await this.injector.get(LostWalletAlert).explain(error);
      retry();
    } catch {
      const text = await firstValueFrom(this.translate.get('Error.walletLost.tryAgain'));
      this.toaster.alert({ message: 'Pin.notReadable', backdropDismiss: false, buttons: [{ text, handler: retry }] });
    }
  }

  private async askForScreenLock({ secureDevice }: NoScreenLockError): Promise<void> {
    const text = await firstValueFrom(this.translate.get('Error.androidNotSecured.button'));
    await this.hideSplash();
    const handler = (): void => {
      this.isSettingScreenLock = true;
      void secureDevice();
    };
    this.toaster.alert({
      message: 'Error.androidNotSecured.message',
      backdropDismiss: false,
      buttons: [{ text, cssClass: 'secondary', handler }],
    });
  }

  /** The first page needs neither the SDK nor a network, so the splash screen does not wait for them. */
  private async openWalletBehindFirstPage(): Promise<void> {
    await firstPagePainted(this.translate);
    if (this.whatPlatform.isPWA()) await firstScreenShown(this.router); // its passport was read without the wallet
    this.zerlin.open();
    if (!this.whatPlatform.shouldBeMock()) await this.hideSplash();
  }

  private finishStartWithWallet(): void {
    if (this.whatPlatform.shouldBeMock()) return;
    this.zerlin.$walletInitialize.pipe(first()).subscribe(() => {
      void this.walletVersion.check();
      void this.hideSplash();
    });
  }

  private async hideSplash(): Promise<void> {
    if (!this.isSplashShown) return;
    this.isSplashShown = false;
    await this.splash.hide();
  }
}
