import { Injectable, inject } from '@angular/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { defer, firstValueFrom, merge, retry, skip, timer, type Observable } from 'rxjs';
import { UnreadableStoreError } from '../../core/account/store-errors';
import { UserService } from '../../core/account/user.service';
import { Dialogs } from '../../core/ui/dialogs';

const readInterval = 5000;

/**
 * Tells a lost secret from one that the phone hides for a while, as a locked iPhone does, and removes the wallet of a
 * lost one. Each `read` reads the secret in question, and rejects with a `SecureStoreError`.
 */
@Injectable({ providedIn: 'root' })
export class LostWalletService {
  private readonly dialogs = inject(Dialogs);
  private readonly loader = inject(LoaderService);
  private readonly user = inject(UserService);

  /** Emits once `read` succeeds. It is tried every few seconds, and each time that the app is resumed. */
  whenReadable<T>(read: () => Promise<T>): Observable<T> {
    const $reopened = this.user.$secureStorage.pipe(skip(1)); // it replays the last opening
    return defer(read).pipe(retry({ delay: () => merge(timer(readInterval), $reopened) }));
  }

  /** False also when the store does not answer: that says nothing about what it holds. */
  isLost(read: () => Promise<unknown>): Promise<boolean> {
    return read().then(
      () => false,
      (error: unknown) => error instanceof UnreadableStoreError,
    );
  }

  /** Clears the secure store if the user confirms it, unless the secret can be read by then: "retry". */
  async giveUpWallet(read: () => Promise<unknown>): Promise<'removed' | 'kept' | 'retry'> {
    const answer = await this.dialogs.choose({
      message: 'Error.walletLost.confirm',
      answers: { cancel: 'Error.walletLost.keep', remove: 'Error.walletLost.remove' },
      backdropDismiss: false,
      staysOpen: true,
      closeOn: this.whenReadable(read),
      resolveEarly: true, // the page behind it can be tapped again
    });
    if (answer === 'cancel') return 'kept';
    if (!answer || !(await this.loader.during(() => this.isLost(read)))) return 'retry';
    if (document.hidden) return 'retry'; // an iPhone that was just locked hides its secrets
    await this.removeWallet();
    return 'removed';
  }

  /** Clears the secure store. Shows an alert if that fails, and then the recovery phrase may be gone all the same. */
  async removeWallet(): Promise<void> {
    try {
      await firstValueFrom(this.user.clearSecureStorage());
    } catch (error) {
      console.warn('The wallet was not removed', error);
      await this.dialogs.choose({
        message: 'Error.GenericMessage',
        answers: { tryAgain: 'Error.walletLost.tryAgain' },
        backdropDismiss: false,
        staysOpen: true,
      });
    }
  }
}
