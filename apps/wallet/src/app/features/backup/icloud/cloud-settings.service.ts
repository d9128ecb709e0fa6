import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { CloudStore } from '../../../core/native/cloud-store';
import { backupName, readBackupName, type BackupEntry, type EncryptedBackupPayload } from '../backup-name';

type Backups = Record<string, Partial<EncryptedBackupPayload> | null>;

/**
 * Keeps backups in the user's iCloud, those of all wallets in one document. It is loaded, changed and saved as a whole,
 * so a document that could not be loaded is never taken for an empty one: the next save would wipe it out.
 */
@Injectable({ providedIn: 'root' })
export class CloudSettingsService {
  private readonly store = inject(CloudStore);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  private changed: Promise<unknown> = Promise.resolve();

  async getBackups(): Promise<Backups> {
    const { backups } = ((await this.store.load()) ?? {}) as { backups?: Backups };
    return backups ?? {};
  }

  async getBackupsId(): Promise<BackupEntry[]> {
    return Object.keys(await this.getBackups()).map((name) => ({ id: name, date: readBackupName(name).date }));
  }

  async getActualWalletBackup(): Promise<BackupEntry | undefined> {
    return (await this.getActualWalletBackups())[0];
  }

  async getActualWalletBackups(): Promise<BackupEntry[]> {
    const address = await firstValueFrom(this.zerlin.$address);
    return (await this.getBackupsId()).filter(({ id }) => readBackupName(id).address === address);
  }

  async getMnemonic(backupId: string): Promise<Partial<EncryptedBackupPayload> | null | undefined> {
    return (await this.getBackups())[backupId];
  }

  /** Fails unless the cloud gives back what was written. */
  backupMnemonic(): Promise<void> {
    return this.afterOtherChanges(async () => {
      const backups = await this.getBackups();
      const mnemonic = await firstValueFrom(this.user.getEncryptedMnemonic());
      const name = backupName(await firstValueFrom(this.zerlin.$address), Date.now());
      await this.store.save({ backups: { ...backups, [name]: { mnemonic } } });
      if ((await this.getMnemonic(name))?.mnemonic !== mnemonic) {
        throw new Error('iCloud does not give back what was written');
      }
    });
  }

  clearBackup(): void {
    this.afterOtherChanges(() => this.store.save({}, true)).catch((error: unknown) =>
      console.warn('The backups in iCloud were not removed', error),
    );
  }

  private afterOtherChanges<T>(change: () => Promise<T>): Promise<T> {
    const changed = this.changed.then(change);
    this.changed = changed.catch(() => undefined);
    return changed;
  }
}
