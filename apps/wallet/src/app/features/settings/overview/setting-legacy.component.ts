import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CheckIconComponent, ColonPipe, JazziconComponent } from '@zerlinprivate/wallet-shared-components';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import {
  cloudUploadOutline,
  copyOutline,
  documentTextOutline,
  downloadOutline,
  gitNetworkOutline,
  globeOutline,
  keypadOutline,
  lockClosedOutline,
  logoInstagram,
  logoTwitter,
  mailOutline,
  sparklesOutline,
} from 'ionicons/icons';
import { EMPTY, catchError, defer, firstValueFrom, map } from 'rxjs';
import { ChainType } from '../../../../config/chain-types';
import { environment } from '../../../../environments/environment';
import { UserService, type BackupStatusRecord } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { AppVersion } from '../../../core/native/app-version';
import { DeviceModel } from '../../../core/native/device-model';
import { BrowserService } from '../../../core/platform/browser.service';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { CopyTextService } from '../../../core/ui/copy-text.service';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { Dialogs } from '../../../core/ui/dialogs';
import { tellIfNotOpened } from '../../../core/ui/tell-if-not-opened';
import { BackupService } from '../../backup/backup.service';
import { IntroPage } from '../../onboarding/intro/intro.page';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { SessionService } from '../../unlock/session.service';
import { ContactModal } from '../contact/contact-modal.component';
import { DeveloperToolsComponent } from '../developer-tools/developer-tools.component';

/** How many taps on the security heading show or hide the developer tools. */
const tapsToDevTools = 7;

/** Finds a web address anywhere in a text. */
const webAddress = /https?:\/\/(www\.)?[\w@:%.+~#=-]{1,256}\.[a-zA-Z0-9()]{1,6}\b/;

/** The wallet's address and backup state, and the entries around its safety and the app. */
@Component({
  selector: 'app-setting-legacy',
  imports: [
    BackHeaderComponent,
    CheckIconComponent,
    ColonPipe,
    DeveloperToolsComponent,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    JazziconComponent,
    TranslatePipe,
  ],
  templateUrl: './setting-legacy.component.html',
  styleUrls: ['../rows.scss', './setting-legacy.component.scss'],
})
export class SettingLegacyComponent {
  private readonly browser = inject(BrowserService);
  protected readonly copies = inject(CopyTextService);
  private readonly deviceModel = inject(DeviceModel);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly guard = inject(IsAuthGuard);
  private readonly navigation = inject(NavController);
  private readonly session = inject(SessionService);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  /** Outside the tabs the page needs a way back. */
  protected readonly isTab = inject(Router).url.startsWith('/tab/');
  protected readonly appDisplayedName = environment.appDisplayName;
  protected readonly twitterLink = environment.zerlinTwitter;
  protected readonly instagramLink = environment.zerlinInstagram;
  protected readonly hasOnBoarding = environment.hasOnboarding;
  protected readonly chainTypes = Object.values(ChainType);

  protected readonly publicKey = toSignal(this.zerlin.$expectedAddress);
  /** Only an open wallet is sure of its address. Nobody may copy another one and have something sent there. */
  protected readonly isAddressSure = toSignal(this.zerlin.$address.pipe(map(() => true)));
  /** Undefined until the stored records have been read. */
  protected readonly lastBackupCheck = toSignal(
    inject(BackupService).$backupCurrentWalletStatus.pipe(map((records) => decisiveRecord(records) ?? neverBackedUp)),
  );
  protected readonly chainType = toSignal(this.user.$chainType.get());
  protected readonly hasDevTools = toSignal(
    this.user.$devToolStorage.get().pipe(map((isOn) => String(isOn) === 'true')), // older versions stored a string
  );
  protected readonly installed = toSignal(defer(() => inject(AppVersion).installed()).pipe(catchError(() => EMPTY)));
  protected readonly hasContactForm = toSignal(inject(FeatureFlipService).$isFeatureFlip('hubspotContact'));

  private securityClickCount = 0;

  constructor() {
    addIcons({
      cloudUploadOutline,
      copyOutline,
      documentTextOutline,
      downloadOutline,
      gitNetworkOutline,
      globeOutline,
      keypadOutline,
      lockClosedOutline,
      logoInstagram,
      logoTwitter,
      mailOutline,
      sparklesOutline,
    });
  }

  protected onSecurityClick(): void {
    if (++this.securityClickCount < tapsToDevTools) return;
    this.securityClickCount = 0;
    this.user.setHaveDevTools(!this.hasDevTools());
  }

  protected formatDate(date: number): string {
    const language = this.translate.getCurrentLang() ?? undefined;
    return new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeStyle: 'medium' }).format(date);
  }

  protected importBackup(): void {
    void this.navigation.navigateForward('/home-import');
  }

  protected backupWallet(): void {
    void this.navigation.navigateForward('/home-backup');
  }

  /** Asks for the old PIN also while the session is unlocked. */
  protected readonly changePinCode = singleFlight(async () => {
    if ((await this.guard.presentModalAndWaitAuth()) !== 'unlocked') return;
    const closeOn = this.session.$changesHands();
    await this.guard.presentModalAndWaitAuth({ inputs: { changePinCode: true }, closeOn });
  });

  protected async onChainTypeSwitch(event: Event): Promise<void> {
    const chainType = (event.target as HTMLSelectElement).value as ChainType;
    if (chainType === (await firstValueFrom(this.user.$chainType.getOnce()))) return;
    this.zerlin.switchChainType(chainType);
  }

  protected readonly onClickOnboarding = singleFlight(async () => {
    this.eventLogger.logScreen('settings_onBoarding_link_clicked');
    await this.dialogs.modal(IntroPage, { cssClass: 'modal--full_screen modal--dark' });
  });

  protected openWebsite(): void {
    this.eventLogger.logScreen('settings_open_website_link_clicked');
    this.open(this.browser.openBrowser(environment.zerlinWebsite));
  }

  protected openTwitter(name: string): void {
    this.eventLogger.logScreen('settings_twitter_link_clicked');
    this.open(this.browser.openTwitter(name));
  }

  protected openInstagram(name: string): void {
    this.eventLogger.logScreen('settings_instagram_link_clicked');
    this.open(this.browser.openInstagram(name));
  }

  /** Without the form, the user writes a mail or opens the contact page. */
  protected readonly openContactModal = singleFlight(async () => {
    const { version = '', build = '' } = this.installed() ?? {};
    const answer = await this.dialogs.modal(ContactModal, {
      cssClass: 'modal--full_screen',
      inputs: {
        walletAddress: this.publicKey() ?? '',
        appVersionCode: version,
        appBuildNumber: String(build),
        smartphoneModel: await this.deviceModel.name().catch(() => ''),
      },
    });
    if (answer && 'isHubspotFormLoaded' in answer) this.openContactLinkOrMailto();
  });

  protected openContactLinkOrMailto(): void {
    this.eventLogger.logScreen('settings_contact_link_clicked');
    const contact = environment.zerlinContact;
    if (webAddress.test(contact)) this.open(this.browser.openBrowser(contact));
    else this.browser.openMail(contact).catch(() => this.offerToCopy(contact));
  }

  protected openPP(): void {
    this.eventLogger.logScreen('settings_privacy_policy_link_clicked');
    this.open(this.browser.openBrowser(this.inUserLanguage(environment.privacyPoliciesLink)));
  }

  protected openUA(): void {
    this.eventLogger.logScreen('settings_user_agreements_link_clicked');
    this.open(this.browser.openBrowser(this.inUserLanguage(environment.userAgreementsLink)));
  }

  /** For a phone without a mail app. */
  private async offerToCopy(address: string): Promise<void> {
    const question = { header: 'Settings.contactUs', message: address, yes: 'Generic.copy' };
    if (await this.dialogs.confirm(question)) await this.copies.copy(address);
  }

  private open(opening: Promise<void>): void {
    void tellIfNotOpened(this.toaster, opening);
  }

  private inUserLanguage(links: typeof environment.privacyPoliciesLink): string {
    return links[this.translate.getCurrentLang()?.toLowerCase() ?? ''] ?? links.default;
  }
}

const neverBackedUp = { isBackedUp: false, date: undefined };

/** The newest backup. Without one, the first kind for which a check has found none. */
function decisiveRecord(records: readonly BackupStatusRecord[]): BackupStatusRecord | undefined {
  const backups = records.filter(({ isBackedUp }) => isBackedUp);
  return backups.sort((a, b) => b.date - a.date)[0] ?? records[0];
}
