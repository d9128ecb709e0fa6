import { Injectable, inject } from '@angular/core';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { CloudStore } from '../../../core/native/cloud-store';
import { parseReply } from '../../../core/platform/requests';
import type { BackupStore } from '../backup-cloud';
import {
  backupName,
  isBackupName,
  isBackupOf,
  readBackupName,
  readPayload,
  type BackupEntry,
  type EncryptedBackupPayload,
} from '../backup-format';

// The entries stay unparsed: a damaged one must not hide the others, and is saved back as it was.
const SharedBackups = v.nullish(v.record(v.string(), v.unknown()), {});
const CloudDocument = v.nullish(
  v.looseObject({
    backups: v.optional(v.unknown()),
    /** When the user last removed all backups, so that no other iPhone brings its own back. */
    clearedAt: v.fallback(v.nullish(v.number()), undefined),
  }),
  {},
);

const prefix = 'backup-';

/**
 * Keeps each backup twice in the iCloud document: under its name without the prefix (a key has 64 bytes at most), and in
 * `backups`, the only member that older versions know. They load and save that as a whole, so of two iPhones that back
 * up before iCloud has synced, only one adds its backup there. A failed load must never be treated as an empty document.
 */
@Injectable({ providedIn: 'root' })
export class CloudSettingsService implements BackupStore {
  private readonly store = inject(CloudStore);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  async getBackups(): Promise<Record<string, unknown>> {
    const { backups, ...members } = await this.load();
    const own = Object.entries(members)
      .map(([key, backup]) => [prefix + key, backup] as const)
      .filter(([name]) => isBackupName(name));
    // Without other backups, a `backups` that can't be read must not look like none.
    const shared = own.length && !v.is(SharedBackups, backups) ? {} : parseReply(SharedBackups, backups);
    const intact = own.filter(([name, backup]) => !(name in shared) || readPayload(backup));
    return { ...shared, ...Object.fromEntries(intact) };
  }

  async getBackupsId(): Promise<BackupEntry[]> {
    return Object.entries(await this.getBackups()).map(([name, backup]) => ({
      id: name,
      date: readBackupName(name).date,
      payload: readPayload(backup),
    }));
  }

  async getActualWalletBackup(): Promise<BackupEntry | undefined> {
    return (await this.checkBackup()).files[0];
  }

  async checkBackup(): Promise<{ files: BackupEntry[] }> {
    const address = await this.zerlin.waitForAddress();
    return { files: (await this.getBackupsId()).filter(isBackupOf(address)) };
  }

  /** Undefined when the backup is damaged. */
  async getMnemonic(backupId: string): Promise<EncryptedBackupPayload | undefined> {
    const backups = await this.getBackups();
    if (!(backupId in backups)) throw new Error('iCloud does not hold this backup');
    return readPayload(backups[backupId]);
  }

  /** Rejects unless iCloud returns what was written. */
  backupMnemonic(): Promise<void> {
    return runInQueue(this, async () => {
      const { backups } = await this.load();
      const mnemonic = await firstValueFrom(this.user.getEncryptedMnemonic());
      const name = backupName(await this.zerlin.waitForAddress(), Date.now());
      await this.store.save({
        [name.slice(prefix.length)]: { mnemonic },
        ...(v.is(SharedBackups, backups) && { backups: { ...backups, [name]: { mnemonic } } }),
      });
      if ((await this.getMnemonic(name))?.mnemonic !== mnemonic) {
        throw new Error('iCloud does not give back what was written');
      }
    });
  }

  /** Removes the backups of all wallets. */
  async clearBackup(): Promise<void> {
    await runInQueue(this, () => this.store.save({ clearedAt: Date.now() }, true));
    await this.forgetStatus();
  }

  /** Until the next check, no wallet counts as backed up in iCloud. */
  async forgetStatus(): Promise<void> {
    await this.user.$backup.update((records) =>
      records.map((record) => (record.type === 'icloud' ? { ...record, isBackedUp: false } : record)),
    );
  }

  /** Whether the user has removed all backups since then, on this iPhone or another. */
  async wasClearedSince(time: number): Promise<boolean> {
    return ((await this.load()).clearedAt ?? 0) > time;
  }

  private async load(): Promise<v.InferOutput<typeof CloudDocument>> {
    return parseReply(CloudDocument, await this.store.load());
  }
}
