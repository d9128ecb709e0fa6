import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { Splash } from '../native/splash';
import { RefusedWriteError, UnreadableStoreError } from './store-errors';
import { UserService } from './user.service';

type Answer = 'tryAgain' | 'newWallet' | 'keep' | 'remove';

/**
 * Shows an alert when the secure store does not open, or the recovery phrase can't be read or saved there. The stored
 * phrase is removed only after the user has confirmed that.
 */
@Injectable({ providedIn: 'root' })
export class LostWalletService {
  private readonly splash = inject(Splash);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);
  /** The `onRetry` of each failure reported while the alert is open. Only the first failure opens an alert. */
  private readonly retries: (() => void)[] = [];

  /** `onRetry` is called when the user wants another try. */
  tell(error: unknown, onRetry: () => void): void {
    console.warn('The wallet can’t be opened', error);
    if (this.retries.push(onRetry) > 1) return;
    void this.splash.hide(); // it may still cover the alert
    void this.explain(error).then(() => this.retries.splice(0).forEach((retry) => retry()));
  }

  /** Clears the secure store after a confirmation. True if the user confirmed, even if clearing then failed. */
  async giveUpWallet(): Promise<boolean> {
    if ((await this.ask('Error.walletLost.confirm', ['keep', 'remove'])) !== 'remove') return false;
    await this.removeWallet();
    return true;
  }

  /** Clears the secure store. Shows an alert if that fails, and then the recovery phrase may be gone all the same. */
  async removeWallet(): Promise<void> {
    try {
      await firstValueFrom(this.user.clearSecureStorage());
    } catch (error) {
      console.warn('The wallet was not removed', error);
      await this.ask('Error.GenericMessage', ['tryAgain']);
    }
  }

  private async explain(error: unknown): Promise<void> {
    if (error instanceof UnreadableStoreError) {
      if ((await this.ask('Error.walletLost.message', ['newWallet', 'tryAgain'])) === 'newWallet') {
        await this.giveUpWallet();
      }
    } else {
      // Nothing suggests that the phrase is lost, so the user is not offered to remove it.
      await this.ask(error instanceof RefusedWriteError ? 'Error.walletNotSaved' : 'Pin.notReadable', ['tryAgain']);
    }
  }

  private async ask(message: string, answers: Answer[]): Promise<Answer> {
    const keyOf = (answer: Answer): string => `Error.walletLost.${answer}`;
    const texts = (await firstValueFrom(this.translate.get(answers.map(keyOf)))) as Record<string, string>;
    return new Promise((resolve) => {
      const buttons = answers.map((answer) => ({ text: texts[keyOf(answer)]!, handler: () => resolve(answer) }));
      this.toaster.alert({ message, backdropDismiss: false, buttons });
    });
  }
}
