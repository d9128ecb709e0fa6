import { Injectable, Injector, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../core/account/user.service';
import { NoScreenLockError } from '../core/native/secure-storage';
import { Splash } from '../core/native/splash';

/** Opens the phone's secure store, and tells the user what to do if that or the wallet in it does not open. */
@Injectable({ providedIn: 'root' })
export class WalletOpeningService {
  private readonly injector = inject(Injector);
  private readonly splash = inject(Splash);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);

  /** The user was sent to the phone's settings, and is asked again if they return without a screen lock. */
  private isSettingScreenLock = false;

  async openSecureStorage(): Promise<void> {
    this.isSettingScreenLock = false;
    try {
      await this.user.initSecureStorage();
    } catch (error) {
      if (error instanceof NoScreenLockError) await this.askForScreenLock(error);
      else await this.explainFailure(error, () => void this.openSecureStorage());
    }
  }

  /** Opens it again when the user returns to the app. */
  async reopenSecureStorage(): Promise<void> {
    await (this.isSettingScreenLock ? this.openSecureStorage() : this.user.initSecureStorage());
  }

  /** Hardly anybody ever sees the alert, so it is loaded on first use. */
  async explainFailure(error: unknown, retry: () => void): Promise<void> {
    console.warn('The wallet can’t be opened', error);
    void this.splash.hide(); // it may still cover the alert
    try {
      const { LostWalletAlert } = await import('../features/backup/lost-wallet-alert');
      await this.injector.get(LostWalletAlert).explain(error);
      retry();
    } catch {
      const text = await firstValueFrom(this.translate.get('Error.walletLost.tryAgain'));
      this.toaster.alert({ message: 'Pin.notReadable', backdropDismiss: false, buttons: [{ text, handler: retry }] });
    }
  }

  private async askForScreenLock({ secureDevice }: NoScreenLockError): Promise<void> {
    const text = await firstValueFrom(this.translate.get('Error.androidNotSecured.button'));
    await this.splash.hide();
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
}
