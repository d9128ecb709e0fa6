import { Component, ErrorHandler, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { AlertOptions, ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { fromBase64 } from '../../../core/helpers/from-base64';
import { withTimeout } from '../../../core/helpers/with-timeout';
import { BackupService } from '../../backup/backup.service';
import { ZerlinCustodialService } from '../zerlin-custodial.service';

const RSA_OAEP = {
  name: 'RSA-OAEP',
  modulusLength: 4096,
  publicExponent: new Uint8Array([1, 0, 1]),
  hash: 'SHA-256',
};
const loaderLabel = 'exportCustomMne';

/**
 * Takes over the wallet that the maker keeps for a partner's customer, whose link opens this page. Its recovery phrase
 * comes encrypted for a key that is made here and never leaves the page.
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
  // No buttons stand beside this title.
  styles: 'ion-title { padding: 0 16px; }',
})
export class ImportCustodialMnemonic implements ViewWillEnter, ViewWillLeave {
  private readonly alerts = inject(AlertController);
  private readonly backup = inject(BackupService);
  private readonly custodialWallets = inject(ZerlinCustodialService);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly route = inject(ActivatedRoute);
  private readonly translate = inject(TranslateService);
  private readonly zerlin = inject(ZerlinService);

  private isShown = false;

  async ionViewWillEnter(): Promise<void> {
    this.isShown = true;
    const jwt = (await firstValueFrom(this.route.queryParamMap)).get('jwt');
    if (!jwt) {
      this.loader.dismiss();
      await this.leave();
      this.errorHandler.handleError(new Error('No jwt'));
      return;
    }
    try {
      const [keys, network] = await this.prepare();
      if (!this.isShown) return;
      if (await this.confirmAction()) {
        await this.requestExport(jwt, keys, network);
        await this.showResultDialog('ImportCustodialMmnemonic.ResDialogMsgSuccess');
      }
    } catch (error) {
      console.error('Error', error);
      await this.showResultDialog('ImportCustodialMmnemonic.ResDialogMsgError');
    }
    await this.leave();
  }

  ionViewWillLeave(): void {
    this.isShown = false;
  }

  /** A phone needs a few seconds for the keys, and has no wallet until it was online. */
  private async prepare(): Promise<[CryptoKeyPair, Network]> {
    this.loader.showLoader();
    try {
      const network = firstValueFrom(this.zerlin.$walletInitialize);
      return await Promise.all([this.generateKeyPair(), withTimeout(30_000, network)]);
    } finally {
      this.loader.dismiss();
    }
  }

  private async generateKeyPair(): Promise<CryptoKeyPair> {
    return crypto.subtle.generateKey(RSA_OAEP, false, ['encrypt', 'decrypt']);
  }

  /** Whether the user wants another wallet in the place of this one, also if certificates are lost with it. */
  private async confirmAction(): Promise<boolean> {
    const role = await this.ask({
      header: this.text('ImportCustodialMmnemonic.ConfirmExportIntoAppTitle'),
      message: [
        this.text('ImportCustodialMmnemonic.ConfirmExportIntoAppMsg'),
        this.text('ImportCustodialMmnemonic.ConfirmExportIntoAppAccess'),
      ].join('\n\n'),
      buttons: [
        { text: this.text('ZerlinAction.Cancel'), role: 'cancel', cssClass: 'alertCtrl' },
        { text: this.text('ImportCustodialMmnemonic.ConfirmExportIntoAppOk'), role: 'confirm', cssClass: 'alertCtrl' },
      ],
    });
    return role === 'confirm' && this.backup.alertIfImportBackupNotSafe();
  }

  private async requestExport(
    jwt: string,
    { publicKey, privateKey }: CryptoKeyPair,
    network: Network,
  ): Promise<ZerlinWallet> {
    this.loader.showLoader({ title: 'ImportCustodialMmnemonic.LoaderTitle', label: loaderLabel });
    try {
      const pubKey = await crypto.subtle.exportKey('jwk', publicKey);
      const reply = await this.custodialWallets.exportZerlinCustodialToMnemonic(jwt, pubKey, network);
      // Only what the members are called: nobody knows what else they hold.
      if (typeof reply?.cipher !== 'string') {
        throw new Error(`Error requesting mnemonic export: ${Object.keys(reply ?? {}).join(', ')}`);
      }
      const decrypted = await crypto.subtle.decrypt(RSA_OAEP, privateKey, fromBase64(reply.cipher));
      const mnemonic = new TextDecoder().decode(decrypted);
      if (!mnemonic) throw new Error('Error decrypting mnemonic cipher');
      const wallet = await firstValueFrom(this.zerlin.switchWallet(mnemonic));
      // The former wallet's backups must not be taken for this one's.
      await firstValueFrom(this.backup.getBackupCurrentWallet());
      return wallet;
    } finally {
      this.loader.dismiss(loaderLabel);
    }
  }

  private async showResultDialog(message: string): Promise<void> {
    await this.ask({
      message: this.text(message),
      buttons: [{ text: this.text('ZerlinAction.Ok'), cssClass: 'alertCtrl' }],
    });
  }

  /** The role of the button that was chosen; there is no other way out. */
  private async ask(question: AlertOptions): Promise<string | undefined> {
    const alert = await this.alerts.create({ ...question, cssClass: 'alertCtrl', backdropDismiss: false });
    await alert.present();
    return (await alert.onDidDismiss()).role;
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }

  private async leave(): Promise<void> {
    await this.navigation.navigateRoot('tab/brand-list');
  }
}
