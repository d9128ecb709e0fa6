import { Component, ErrorHandler, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, type ParamMap } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { Interruptions, LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BehaviorSubject, filter, firstValueFrom, forkJoin, takeUntil, type Observable } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { normalizePhrase } from '../../../core/account/phrase-check';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { fromBase64 } from '../../../core/helpers/from-base64';
import { collectionUrl, rememberPage } from '../../../core/platform/app-urls';
import { messageOfFailure } from '../../../core/platform/failures';
import { Dialogs } from '../../../core/ui/dialogs';
import { BackupService } from '../../backup/backup.service';
import { OwnerConsent } from '../../unlock/owner-consent';
import { ZerlinCustodialService } from '../zerlin-custodial.service';

const RSA_OAEP = {
  name: 'RSA-OAEP',
  modulusLength: 4096,
  publicExponent: new Uint8Array([1, 0, 1]),
  hash: 'SHA-256',
};

const alertOptions = { cssClass: 'alertCtrl', backdropDismiss: false };

/**
 * Opened by a partner's link. Imports the custodial wallet that the maker keeps for the partner's customer. The
 * recovery phrase arrives encrypted for an RSA key pair that is generated here; the private key is not extractable.
 */
@Component({
  selector: 'app-import-custodial-mnemonic',
  imports: [IonContent, IonHeader, IonTitle, IonToolbar, TranslatePipe],
  template: `
    <ion-header class="ion-no-border">
      <ion-toolbar>
        <ion-title class="absolute-title">
          <h1>{{ 'ImportCustodialMmnemonic.PageTitle' | translate }}</h1>
        </ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content />
  `,
  // This header has no buttons, so the title can use the full width.
  styles: 'ion-title { padding: 0 16px; }',
})
export class ImportCustodialMnemonic {
  private readonly backup = inject(BackupService);
  private readonly consent = inject(OwnerConsent);
  private readonly custodialWallets = inject(ZerlinCustodialService);
  private readonly dialogs = inject(Dialogs);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly interruptions = inject(Interruptions);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly zerlin = inject(ZerlinService);

  private readonly isShown = rememberPage(inject(Router));

  /** The latest link, until it has been dealt with. */
  private readonly $link = new BehaviorSubject<ParamMap | undefined>(undefined);

  constructor() {
    // `ionViewWillEnter` is not called for a second link, as that only changes the query of the open page.
    const $links = inject(ActivatedRoute).queryParamMap.pipe(takeUntilDestroyed());
    $links.subscribe((link) => {
      if (link.get('jwt') === this.$link.value?.get('jwt')) return; // the same link again
      this.$link.next(link);
      void runInQueue(this, () => this.follow(link));
    });
  }

  /** A newer link closes the question about this one, but waits for an import to which the user has agreed. */
  private async follow(link: ParamMap): Promise<void> {
    const jwt = link.get('jwt');
    const $newerLink = this.$link.pipe(filter((latest) => latest !== link));
    if (jwt && link === this.$link.value) await this.offerImport(jwt, $newerLink);
    if (link !== this.$link.value) return;
    this.$link.next(undefined);
    // The collection can take seconds to open. The same link would stop that, and leave the user on this empty page.
    if (this.isShown()) await this.interruptions.holdDuring(() => this.navigation.navigateRoot(collectionUrl));
    if (!jwt) this.errorHandler.handleError(new Error('No jwt'));
  }

  /** Resolves once the user has answered, and has read what came of the import. */
  private async offerImport(jwt: string, $newerLink: Observable<unknown>): Promise<void> {
    try {
      // Generating the key takes a few seconds on a phone, and the wallet does not open without a network.
      const $ready = forkJoin([this.generateKeyPair(), this.zerlin.waitForAddress()]).pipe(takeUntil($newerLink));
      const ready = await this.loader.untilBack(() => firstValueFrom($ready, { defaultValue: undefined }));
      if (!ready || !this.isShown()) return;
      const isAllowed = await this.consent.ask((closeOn) => this.confirmAction(closeOn), {
        purpose: 'Import.importYourWallet',
        closeOn: $newerLink,
      });
      if (!isAllowed) return;
      await this.loader.during(() => this.requestExport(jwt, ready[0]), {
        title: 'ImportCustodialMmnemonic.LoaderTitle',
      });
      await this.showResultDialog('ImportCustodialMmnemonic.ResDialogMsgSuccess');
    } catch (error) {
      console.error('Error', error);
      await this.showResultDialog(messageOfFailure(error, 'ImportCustodialMmnemonic.ResDialogMsgError'));
    }
  }

  private async generateKeyPair(): Promise<CryptoKeyPair> {
    return crypto.subtle.generateKey(RSA_OAEP, false, ['encrypt', 'decrypt']);
  }

  /** Asks whether to replace the wallet, and a second time if certificates would be lost. */
  private async confirmAction(closeOn: Observable<unknown>): Promise<boolean> {
    const isConfirmed = await this.dialogs.confirm({
      header: 'ImportCustodialMmnemonic.ConfirmExportIntoAppTitle',
      message: [
        this.text('ImportCustodialMmnemonic.ConfirmExportIntoAppMsg'),
        this.text('ImportCustodialMmnemonic.ConfirmExportIntoAppAccess'),
      ].join('\n\n'),
      yes: 'ImportCustodialMmnemonic.ConfirmExportIntoAppOk',
      closeOn,
      ...alertOptions,
    });
    return isConfirmed && this.backup.alertIfImportBackupNotSafe(closeOn);
  }

  private async requestExport(jwt: string, { publicKey, privateKey }: CryptoKeyPair): Promise<void> {
    const pubKey = await crypto.subtle.exportKey('jwk', publicKey);
    const { cipher } = await this.custodialWallets.exportZerlinCustodialToMnemonic(jwt, pubKey, environment.network);
    const mnemonic = new TextDecoder().decode(await crypto.subtle.decrypt(RSA_OAEP, privateKey, fromBase64(cipher)));
    if (!mnemonic) throw new Error('Error decrypting mnemonic cipher');
    await firstValueFrom(this.zerlin.switchWallet(normalizePhrase(mnemonic)));
  }

  /** Resolves when its button is pressed. */
  private showResultDialog(message: string): Promise<void> {
    return new Promise((resolve) => {
      const text = this.text('ZerlinAction.Ok');
      const ok = { text, role: 'cancel', handler: () => resolve() }; // the role is for Android's back key
      this.toaster.alert({ message, buttons: [ok], ...alertOptions });
    });
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
