import { Component, ErrorHandler, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { ViewWillEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom, type Observable } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { normalizePhrase } from '../../../core/account/phrase-check';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { fromBase64 } from '../../../core/helpers/from-base64';
import { singleFlight } from '../../../core/helpers/single-flight';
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
export class ImportCustodialMnemonic implements ViewWillEnter {
  private readonly backup = inject(BackupService);
  private readonly consent = inject(OwnerConsent);
  private readonly custodialWallets = inject(ZerlinCustodialService);
  private readonly dialogs = inject(Dialogs);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly route = inject(ActivatedRoute);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly zerlin = inject(ZerlinService);

  private readonly isShown = rememberPage(inject(Router));

  /** An entry while the last one is still being dealt with goes on with that. */
  readonly ionViewWillEnter = singleFlight(async (): Promise<void> => {
    // Not read again later: that could be a newer link's, to which the user has not agreed.
    const jwt = this.route.snapshot.queryParamMap.get('jwt');
    if (!jwt) {
      await this.leave();
      this.errorHandler.handleError(new Error('No jwt'));
      return;
    }
    try {
      // Generating the key takes a few seconds on a phone, and the wallet does not open without a network.
      const ready = await this.loader.untilBack(() =>
        Promise.all([this.generateKeyPair(), this.zerlin.waitForAddress()]),
      );
      if (!ready) return await this.leave();
      if (!this.isShown()) return;
      const isAllowed = await this.consent.ask((closeOn) => this.confirmAction(closeOn), {
        purpose: 'Import.importYourWallet',
      });
      if (!isAllowed || !this.isShown()) return await this.leave();
      await this.loader.during(() => this.requestExport(jwt, ready[0]), {
        title: 'ImportCustodialMmnemonic.LoaderTitle',
      });
      this.showResultDialog('ImportCustodialMmnemonic.ResDialogMsgSuccess');
    } catch (error) {
      console.error('Error', error);
      this.showResultDialog(messageOfFailure(error, 'ImportCustodialMmnemonic.ResDialogMsgError'));
    }
  });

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

  private showResultDialog(message: string): void {
    const text = this.text('ZerlinAction.Ok');
    const ok = { text, role: 'cancel', handler: () => void this.leave() }; // the role is for Android's back key
    this.toaster.alert({ message, buttons: [ok], ...alertOptions });
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }

  /** Not if a link has led the user elsewhere: that closes the question too. */
  private async leave(): Promise<void> {
    if (this.isShown()) await this.navigation.navigateRoot(collectionUrl);
  }
}
