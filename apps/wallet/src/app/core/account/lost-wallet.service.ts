import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { Splash } from '../native/splash';
import { RefusedWriteError, UserService } from './user.service';

/**
 * Shows an alert when the recovery phrase can't be read from the secure store, or can't be saved there. The stored
 * phrase is removed only after the user has confirmed that.
 */
@Injectable({ providedIn: 'root' })
export class LostWalletService {
  private readonly splash = inject(Splash);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);
  private isShown = false;

  /** `onRetry` is called when the user wants another try. */
  tell(error: unknown, onRetry: () => void): void {
    console.warn('The wallet can’t be opened', error);
    if (this.isShown) return;
    this.isShown = true;
    void this.splash.hide(); // normally hidden when the wallet opens, which will not happen now
    const retry = {
      text: 'Error.walletLost.tryAgain',
      handler: () => {
        this.isShown = false;
        onRetry();
      },
    };
    const giveUp = { text: 'Error.walletLost.newWallet', handler: () => void this.confirm(retry.handler) };
    if (error instanceof RefusedWriteError) void this.ask('Error.walletNotSaved', [retry]);
    else void this.ask('Error.walletLost.message', [giveUp, retry]);
  }

  private confirm(onRetry: () => void): Promise<void> {
    return this.ask('Error.walletLost.confirm', [
      { text: 'Error.walletLost.keep', handler: onRetry },
      { text: 'Error.walletLost.remove', handler: () => void this.removeKey(onRetry) },
    ]);
  }

  private async removeKey(onRetry: () => void): Promise<void> {
    // If this failed, the retry shows the alert again.
    await firstValueFrom(this.user.clearSecureStorage()).catch(() => undefined);
    onRetry();
  }

  private async ask(message: string, buttons: { text: string; handler: () => void }[]): Promise<void> {
    const texts = (await firstValueFrom(this.translate.get(buttons.map(({ text }) => text)))) as Record<string, string>;
    this.toaster.alert({
      message,
      backdropDismiss: false,
      buttons: buttons.map(({ text, handler }) => ({ text: texts[text]!, handler })),
    });
  }
}
