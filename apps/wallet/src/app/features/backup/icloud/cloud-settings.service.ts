import { Injectable, inject } from '@angular/core';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { CloudStore } from '../../../core/native/cloud-store';
import { parseReply } from '../../../core/platform/requests';
import {
  backupName,
  readBackupName,
  readPayload,
  type BackupEntry,
  type EncryptedBackupPayload,
} from '../backup-format';

// The entries stay unparsed: a damaged one must not hide the others, and is saved back as it was.
const CloudDocument = v.nullish(v.looseObject({ backups: v.nullish(v.record(v.string(), v.unknown())) }));

/**
 * Keeps the backups of all wallets in one iCloud document, which is loaded, changed and saved as a whole. A failed load
 * must never be treated as an empty document: the next save would erase all backups.
 */
@Injectable({ providedIn: 'root' })
export class CloudSettingsService {
  private readonly store = inject(CloudStore);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  async getBackups(): Promise<Record<string, unknown>> {
    return parseReply(CloudDocument, await this.store.load())?.backups ?? {};
  }

  async getBackupsId(): Promise<BackupEntry[]> {
    return Object.keys(await this.getBackups()).map((name) => ({ id: name, date: readBackupName(name).date }));
  }

  async getActualWalletBackup(): Promise<BackupEntry | undefined> {
    return (await this.getActualWalletBackups())[0];
  }

  async getActualWalletBackups(): Promise<BackupEntry[]> {
    const address = await this.zerlin.waitForAddress();
    return (await this.getBackupsId()).filter(({ id }) => readBackupName(id).address === address);
  }

  async getMnemonic(backupId: string): Promise<EncryptedBackupPayload | undefined> {
    return readPayload((await this.getBackups())[backupId]);
  }

  /** Rejects unless iCloud returns what was written. */
  backupMnemonic(): Promise<void> {
    return runInQueue(this, async () => {
      const backups = await this.getBackups();
      const mnemonic = await firstValueFrom(this.user.getEncryptedMnemonic());
      const name = backupName(await this.zerlin.waitForAddress(), Date.now());
      await this.store.save({ backups: { ...backups, [name]: { mnemonic } } });
      if ((await this.getMnemonic(name))?.mnemonic !== mnemonic) {
        throw new Error('iCloud does not give back what was written');
      }
    });
  }

  clearBackup(): Promise<void> {
    return runInQueue(this, () => this.store.save({}, true));
  }
}
