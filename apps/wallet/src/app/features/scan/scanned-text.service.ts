import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { Interruptions, LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { filter, firstValueFrom, isEmpty, timer, type Observable } from 'rxjs';
import { isValidPhrase } from '../../core/account/word-list';
import { ZerlinService } from '../../core/account/zerlin.service';
import { collectionUrl, followsCollection, pathOf, rememberPage } from '../../core/platform/app-urls';
import { certificateRoute } from '../../core/platform/certificate-route';
import { NavigationService } from '../../core/platform/navigation.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { Dialogs } from '../../core/ui/dialogs';
import { BackupAlertService } from '../backup/backup-alert.service';
import { BackupService } from '../backup/backup.service';
import { HandleLinkService } from '../incoming-links/handle-link.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { OwnerConsent } from '../unlock/owner-consent';
import { HandledCodes } from './handled-codes';

const waitBeforeHandling = 750;
const pauseAfterFailure = 1500;

/** Acts on what a scan page reads, one text at a time: imports a recovery phrase, and opens anything else as a link. */
@Injectable({ providedIn: 'root' })
export class ScannedTextService {
  private readonly alert = inject(BackupAlertService);
  private readonly backup = inject(BackupService);
  private readonly consent = inject(OwnerConsent);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly guard = inject(IsAuthGuard);
  private readonly interruptions = inject(Interruptions);
  private readonly links = inject(HandleLinkService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly translate = inject(TranslateService);
  private readonly zerlin = inject(ZerlinService);

  private readonly handled = new HandledCodes();
  private isProcessingScan = false;

  readonly isHandledCodeInView = this.handled.isAnyInView;

  constructor() {
    // A step back leads from a code's passport to the code, and a code can be a link to the scan page: both would open
    // it again and again.
    inject(NavigationService).currentRoute.subscribe((url) => {
      const { trigger, extras } = this.router.currentNavigation() ?? {};
      const isByTap = trigger === 'imperative' && !extras?.replaceUrl && extras?.info !== followsCollection;
      if (isByTap && /^\/tab\/scan[^/]*$/.test(pathOf(url))) this.handled.forgetUnanswered();
    });
  }

  /**
   * Takes the result of each frame. It is dropped while another text or link is being handled or a page is opening, and
   * under an alert: a code that is gone when the user closes that must not open then.
   */
  async handleFrame(read: string | undefined): Promise<void> {
    const text = read?.trim();
    const isWaiting = this.loader.isVisible || this.interruptions.areHeld;
    const isBusy = this.isProcessingScan || isWaiting || this.router.currentNavigation();
    if (isBusy || !this.handled.isNew(text)) return;
    this.isProcessingScan = true;
    try {
      await (isValidPhrase(text) ? this.handleMenmonic(text) : this.handleCertificateLink(text));
    } finally {
      this.isProcessingScan = false;
    }
  }

  /** Lets the next frame handle the code in view once more. */
  scanAgain(): void {
    this.handled.forget();
  }

  private async handleCertificateLink(text: string): Promise<void> {
    try {
      let isTaken = false;
      const result = await firstValueFrom(
        this.links.handleLink(text, ({ shutdownCamera }) => (isTaken = shutdownCamera), this.waitOnPage()),
      );
      if (result === false) {
        if (!isTaken) return;
        // An app asks to connect. Its code can't be used again, whatever the answer.
        this.handled.markAsAnswered(text);
        await this.navigation.navigateForward(collectionUrl);
        return;
      }
      const link = typeof result === 'object' ? result : undefined;
      this.eventLogger.logEvent('scanned', { certificateId: link?.certificateId, method: link?.method });
      if (!link?.certificateId) return;
      await this.loader.during(() => this.navigation.navigateForward(certificateRoute(link, 'scan')));
    } catch (error) {
      // The link handler has already told the user.
      console.log('HandleCertificateLinkError', error);
      await firstValueFrom(timer(pauseAfterFailure));
    }
  }

  private async handleMenmonic(phrase: string): Promise<void> {
    try {
      const isLeft = await this.loader.during(() => firstValueFrom(this.waitOnPage().pipe(isEmpty())));
      if (isLeft) return;
      const isAgreed = await this.mayReplaceWallet();
      this.handled.markAsAnswered(phrase);
      if (!isAgreed) return;
      await this.loader.during(() => firstValueFrom(this.zerlin.switchWallet(phrase)));
    } catch (error) {
      this.alert.tell('Backup.importBackup.onError', error);
      return;
    }
    this.eventLogger.logEvent('scan_switchWallet_success');
    await this.navigation.navigateRoot(collectionUrl);
  }

  private async mayReplaceWallet(): Promise<boolean> {
    if (!(await this.guard.choosePinIfNone())) return false;
    const keys = ['Scan.importMnemonic.message', 'Scan.importMnemonic.access'];
    const texts = this.translate.instant(keys) as Record<string, string>;
    const question = async (closeOn: Observable<unknown>): Promise<boolean> => {
      const isSure = await this.dialogs.confirm({
        message: Object.values(texts).join('\n\n'),
        yes: 'Scan.importMnemonic.Ok',
        no: 'Scan.importMnemonic.Cancel',
        backdropDismiss: false,
        closeOn,
      });
      return isSure && this.backup.alertIfImportBackupNotSafe(closeOn);
    };
    return !!(await this.consent.ask(question, { purpose: 'Import.importYourWallet' }));
  }

  /** Does not emit if the page is left during the wait. */
  private waitOnPage(): Observable<unknown> {
    return timer(waitBeforeHandling).pipe(filter(rememberPage(this.router)));
  }
}
