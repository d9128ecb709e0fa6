import { Injectable, inject } from '@angular/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { EMPTY, defer, firstValueFrom, merge, retry, tap } from 'rxjs';
import { RefusedWriteError, UnreadableStoreError } from '../../core/account/store-errors';
import { UserService } from '../../core/account/user.service';
import { singleFlight } from '../../core/helpers/single-flight';
import { Dialogs } from '../../core/ui/dialogs';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { LostWalletService } from '../unlock/lost-wallet.service';
import { BackupCloud } from './backup-cloud';
import { isBackupOf, newestFirst } from './backup-format';
import { BackupService } from './backup.service';

/** A backup of the lost wallet. */
interface FoundBackup {
  address: string;
  mnemonic: string;
}

const tryAgain = { tryAgain: 'Error.walletLost.tryAgain' };

/** Tells the user why the wallet does not open, and what can be done about it. Loaded on first use. */
@Injectable({ providedIn: 'root' })
export class LostWalletAlert {
  private readonly backup = inject(BackupService);
  private readonly cloud = inject(BackupCloud);
  private readonly dialogs = inject(Dialogs);
  private readonly guard = inject(IsAuthGuard);
  private readonly loader = inject(LoaderService);
  private readonly lostWallet = inject(LostWalletService);
  private readonly user = inject(UserService);

  private readonly readPhrase = (): Promise<unknown> => firstValueFrom(this.user.getMnemonic());
  private readonly $backup = this.cloud.needsSignIn ? EMPTY : defer(() => this.findBackup());

  /** Resolves when opening the wallet is worth another try. Failures that come meanwhile share the alert. */
  readonly explain = singleFlight(async (error: unknown): Promise<void> => {
    if (error instanceof UnreadableStoreError) return this.explainLoss();
    // Nothing suggests that the phrase is lost, so the user is not offered to remove it.
    const isRefused = error instanceof RefusedWriteError;
    await this.dialogs.choose({
      message: isRefused ? 'Error.walletNotSaved' : 'Pin.notReadable',
      answers: tryAgain,
      backdropDismiss: false,
      staysOpen: true,
      closeOn: isRefused ? undefined : this.lostWallet.whenReadable(this.readPhrase),
    });
  });

  private async explainLoss(): Promise<void> {
    let found = await withTimeout(2000, firstValueFrom(this.$backup, { defaultValue: undefined })).catch(
      () => undefined,
    );
    // A new iPhone downloads the user's iCloud after a while.
    const $found = this.$backup.pipe(
      retry({ delay: 5000 }),
      tap((backup) => (found = backup)),
    );
    while (await this.lostWallet.isLost(this.readPhrase)) {
      const answer = await this.dialogs.choose({
        message: (found && this.cloud.texts.lostWalletFound) ?? 'Error.walletLost.message',
        answers: {
          newWallet: 'Error.walletLost.newWallet',
          ...(found ? { restore: 'Backup.importBackupButton' } : tryAgain),
        },
        backdropDismiss: false,
        staysOpen: true,
        closeOn: merge(this.lostWallet.whenReadable(this.readPhrase), found ? EMPTY : $found),
      });
      if (answer === 'tryAgain') return;
      if (answer === 'restore') await this.restore(found!);
      if (answer === 'newWallet' && (await this.lostWallet.giveUpWallet(this.readPhrase)) === 'removed') return;
    }
  }

  /** Rejects if there is none, or none that opens the wallet. */
  private async findBackup(): Promise<FoundBackup> {
    const address = await this.user.rememberedWallet();
    const backups = address ? (await this.backup.getBackupsId()).filter(isBackupOf(address)) : [];
    for (const backup of newestFirst(backups)) {
      const mnemonic = await this.backup.open(backup);
      if (mnemonic) return { address: address!, mnemonic };
    }
    throw new Error('There is no backup of this wallet');
  }

  /** It is the same wallet, so nothing can be lost. */
  private async restore({ address, mnemonic }: FoundBackup): Promise<void> {
    try {
      if (!(await this.isAllowed())) return;
      await this.loader.during(async () => {
        await firstValueFrom(this.user.setMnemonic(mnemonic));
        await firstValueFrom(this.user.setBackup(Date.now(), address, true, this.cloud.type));
      });
    } catch (error) {
      console.warn('The backup was not restored', error);
      await this.dialogs.choose({
        message: 'Backup.importBackup.onError',
        answers: { ok: 'Backup.ok' },
        staysOpen: true,
      });
    }
  }

  /** Asks for the PIN, unless it is lost too. The user can choose a new one then. */
  private async isAllowed(): Promise<boolean> {
    const isPinLost = await this.lostWallet.isLost(() => firstValueFrom(this.user.hasPinCode));
    if (isPinLost) await this.user.forgetPinCode();
    return isPinLost || this.guard.isAuth();
  }
}
