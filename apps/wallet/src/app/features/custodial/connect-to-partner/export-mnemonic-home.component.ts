import { HttpClient } from '@angular/common/http';
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, type ParamMap } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { checkmarkOutline, linkOutline } from 'ionicons/icons';
import { filter, firstValueFrom } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { collectionUrl, rememberPage } from '../../../core/platform/app-urls';
import { BrowserService } from '../../../core/platform/browser.service';
import { isRefusal, messageOfFailure } from '../../../core/platform/failures';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { tellIfNotOpened } from '../../../core/ui/tell-if-not-opened';
import { recheckTimeout } from '../../certificates/reading/read-timeout';
import { OwnerConsent } from '../../unlock/owner-consent';
import { partnerAddress } from '../partner-address';
import { ZerlinCustodialService } from '../zerlin-custodial.service';

/** The query parameters of a partner's link. */
type Link = Readonly<Record<string, string>>;

/** The phrase has been sent. The message is the key of a text that says what is known. */
class UnsettledError extends Error {}

/**
 * Opened by a partner's link. Connects the wallet to the user's account there: sends the recovery phrase to the maker's
 * custodial wallet service, then calls the partner's callback.
 */
@Component({
  selector: 'app-export-mnemonic-home',
  imports: [IonButton, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, TranslatePipe],
  templateUrl: './export-mnemonic-home.component.html',
  styleUrl: './export-mnemonic-home.component.scss',
})
export class ExportMnemonicHomeComponent {
  private readonly browser = inject(BrowserService);
  private readonly consent = inject(OwnerConsent);
  private readonly custodialWallets = inject(ZerlinCustodialService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly http = inject(HttpClient);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  protected readonly stepNumber = signal(0);
  protected readonly errorSameWallet = signal(false);

  private readonly isShown = rememberPage(this.router);
  /** The link that the page shows; undefined once the page is destroyed. */
  private link?: Link;

  constructor() {
    addIcons({ checkmarkOutline, linkOutline });
    this.route.queryParamMap.pipe(takeUntilDestroyed()).subscribe((parameters) => this.follow(parameters));
    inject(DestroyRef).onDestroy(() => (this.link = undefined));
  }

  protected readonly exportMnemonicsToCustodian = singleFlight(async () => {
    const link = this.link!;
    // The route's guard is not enough: the session may have locked since, and a second link does not run it again.
    if (!(await this.consent.isOwnersTap('ExportMnemonics.Title'))) return;
    this.eventLogger.logScreen('export_mnemonics_http_request_start');
    try {
      if (!(await this.loader.during(() => this.handOver(link)))) return;
    } catch (error) {
      this.eventLogger.logScreen('export_mnemonics_http_request_error');
      const message = error instanceof UnsettledError ? error.message : 'ExportMnemonics.notConnected';
      if (link === this.link) this.refuse(messageOfFailure(error, message));
      return;
    }
    this.eventLogger.logScreen('export_mnemonics_http_request_success');
    if (link === this.link) await this.nextStep();
  });

  protected async endStep(): Promise<void> {
    this.logEvent('exportMnemonic_endstep_button');
    const redirect = partnerAddress(this.link?.['redirect']);
    if (!redirect) this.skip();
    else {
      const opening = this.withAccessToken(redirect).then((url) => this.browser.openBrowserSystem(url));
      await tellIfNotOpened(this.toaster, opening);
    }
  }

  protected skip(): void {
    this.logEvent('exportMnemonic_skip_button');
    void this.navigation.navigateRoot(collectionUrl);
  }

  /**
   * Handles a change of the query. If more than `stepNumber` has changed, a new link was opened over this one. The step
   * itself is not taken from there: anybody can write a link that says that the wallet is connected.
   */
  private follow(parameters: ParamMap): void {
    const values: Link = Object.fromEntries(parameters.keys.map((name) => [name, parameters.get(name)!]));
    const { stepNumber, ...others } = values;
    this.eventLogger.logScreen('export_mnemonics', {
      stepNumber,
      redirect: values['redirect'],
      callback: values['callback'],
    });
    if (!this.link || Object.entries(others).some(([name, value]) => value !== this.link?.[name])) {
      this.link = values;
      this.stepNumber.set(0);
      this.errorSameWallet.set(false);
      this.isWalletAddressRightAddress(values).catch(() => undefined); // timed out; `handOver` checks again
    }
  }

  /** False when nothing was sent, because the link is for another wallet or the user has left it. */
  private async handOver(link: Link): Promise<boolean> {
    if (!(await this.isWalletAddressRightAddress(link)) || link !== this.link) return false;
    const mnemonic = await firstValueFrom(this.user.getMnemonic());
    const jwt = link['jwt'];
    if (!jwt || !mnemonic) throw new Error('The link has no jwt, or the wallet no recovery phrase');
    await this.upload(link, () =>
      this.custodialWallets.exportMnemonicToZerlinCustodial(jwt, mnemonic, environment.network),
    );
    await this.callCallback(link).catch(() => {
      throw new UnsettledError('ExportMnemonics.unannounced');
    });
    return true;
  }

  /** Rejects with an `UnsettledError` unless the service has refused the phrase, or holds this wallet now. */
  private async upload(link: Link, send: () => Promise<{ address: string }>): Promise<void> {
    const reply = await send().catch((error: unknown) => {
      if (isRefusal(error)) throw error;
      // The reply may have got lost. Sent again, the same phrase changes nothing, and the service says what it holds.
      return link === this.link ? withTimeout(recheckTimeout, send()).catch(() => undefined) : undefined;
    });
    if (!(await this.checkLocalAddress(reply?.address))) throw new UnsettledError('ExportMnemonics.unconfirmed');
  }

  private async callCallback(link: Link): Promise<void> {
    const callback = partnerAddress(link['callback']);
    if (!callback) return;
    const url = new URL(callback);
    for (const [name, value] of Object.entries(link)) url.searchParams.append(name, value);
    const options = { observe: 'events', reportDownloadProgress: true, responseType: 'text' } as const;
    const reply = this.http.post(url.href, link, options);
    // Only the status counts: a partner may answer with a page of any size.
    await firstValueFrom(reply.pipe(filter((event) => 'ok' in event && event.ok)));
  }

  private async nextStep(): Promise<void> {
    if (this.errorSameWallet()) return;
    this.logEvent('exportMnemonic_nextStep_button');
    this.stepNumber.update((step) => step + 1);
    await this.router.navigate([], {
      relativeTo: this.route,
      queryParams: { stepNumber: this.stepNumber() },
      queryParamsHandling: 'merge',
      replaceUrl: true, // so that going back does not offer to connect again
    });
  }

  private async withAccessToken(url: string): Promise<string> {
    const certificateId = this.link?.['certificateId'];
    if (!certificateId) return url;
    const wallet = await this.zerlin.waitForWallet(environment.network);
    return wallet.methods.createActionZerlinAccessTokenLink(url, certificateId);
  }

  private async isWalletAddressRightAddress(link: Link): Promise<boolean> {
    if (await this.checkLocalAddress(link['address'])) return true;
    if (link !== this.link || this.errorSameWallet()) return false; // left or refused while the wallet was opening
    this.eventLogger.logScreen('export_mnemonics_wrong_mnemonic_modal');
    this.refuse('ExportMnemonics.notRightWallet.description');
    return false;
  }

  private async checkLocalAddress(address: string | undefined): Promise<boolean> {
    return isSameAddress(address, await this.zerlin.waitForAddress());
  }

  /** Hides the page's buttons and shows an alert that leads to the collection, unless the user has left the page. */
  private refuse(message: string): void {
    this.errorSameWallet.set(true);
    const text = this.translate.instant('ExportMnemonics.notRightWallet.ok') as string;
    const handler = (): void => {
      if (this.isShown()) this.skip();
      else this.errorSameWallet.set(false);
    };
    const ok = { text, role: 'cancel', handler }; // the role is for Android's back key
    this.toaster.alert({ message, backdropDismiss: false, buttons: [ok] });
  }

  private logEvent(name: string): void {
    this.eventLogger.logEvent(name, { stepNumber: this.stepNumber(), fallback: this.link?.['redirect'] });
  }
}
