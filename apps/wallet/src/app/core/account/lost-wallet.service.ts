import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { Splash } from '../native/splash';
import { RefusedWriteError, UserService } from './user.service';

/**
 * Tells the user that the phone doesn't give out the wallet's key, or doesn't keep it. Nothing is written over the key
 * until the user gives it up.
 */
@Injectable({ providedIn: 'root' })
export class LostWalletService {
  private readonly splash = inject(Splash);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);
  private isTold = false;

  /** `again` is called when the user wants another try. */
  tell(error: unknown, again: () => void): void {
    console.warn('The wallet can’t be opened', error);
    if (this.isTold) return;
    this.isTold = true;
    void this.splash.hide(); // there is no wallet that would take it away
    const retry = {
      text: 'Error.walletLost.tryAgain',
      handler: () => {
        this.isTold = false;
        again();
      },
    };
    const giveUp = { text: 'Error.walletLost.newWallet', handler: () => void this.confirm(retry.handler) };
    if (error instanceof RefusedWriteError) void this.ask('Error.walletNotSaved', [retry]);
    else void this.ask('Error.walletLost.message', [giveUp, retry]);
  }

  private confirm(again: () => void): Promise<void> {
    return this.ask('Error.walletLost.confirm', [
      { text: 'Error.walletLost.keep', handler: again },
      { text: 'Error.walletLost.remove', handler: () => void this.removeKey(again) },
    ]);
  }

  private async removeKey(again: () => void): Promise<void> {
    await firstValueFrom(this.user.clearSecureStorage()).catch(() => undefined); // the next try tells
    again();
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
