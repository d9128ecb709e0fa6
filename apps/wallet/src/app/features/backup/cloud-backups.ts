import { Injectable, inject } from '@angular/core';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { firstValueFrom } from 'rxjs';
import { addressOfPhrase } from '../../core/account/address-of-phrase';
import { loadPhraseCheck } from '../../core/account/phrase-check';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { readBackupName, type BackupEntry } from './backup-format';
import { GoogleDriveService } from './google-drive/google-drive.service';
import { CloudSettingsService } from './icloud/cloud-settings.service';

/** The backups in the user's cloud: iCloud on an iPhone, else the drive. `BackupService` loads it on first use. */
@Injectable({ providedIn: 'root' })
export class CloudBackups {
  private readonly drive = inject(GoogleDriveService);
  private readonly iCloud = inject(CloudSettingsService);
  private readonly platform = inject(WhatPlatformService);
  private readonly user = inject(UserService);

  backupMnemonic(): Promise<unknown> {
    return (this.platform.isIOS() ? this.iCloud : this.drive).backupMnemonic();
  }

  /** Looks for a backup that restores the current wallet. */
  async check(): Promise<Pick<BackupStatusRecord, 'type' | 'email' | 'isBackedUp'>> {
    if (this.platform.isIOS()) {
      return { type: 'icloud', isBackedUp: await this.restoresWallet(await this.iCloud.getActualWalletBackups()) };
    }
    const { files, email } = await this.drive.checkBackup();
    return { type: 'google', email, isBackedUp: await this.restoresWallet(files) };
  }

  getBackupsId(): Promise<BackupEntry[]> {
    return this.platform.isIOS() ? this.iCloud.getBackupsId() : this.drive.getBackups();
  }

  /** The recovery phrase of a backup; undefined when it is damaged or not that of the address in the backup's name. */
  async open(backup: BackupEntry): Promise<string | undefined> {
    const mnemonic = await this.getMnemonic(backup);
    const isValid = await loadPhraseCheck();
    if (!mnemonic || !isValid(mnemonic)) return undefined;
    if (this.platform.shouldBeMock()) return mnemonic; // the browser's mock backups have made-up names
    const named = readBackupName(backup.name ?? backup.id).address;
    const address = await addressOfPhrase(mnemonic);
    return isSameAddress(named, address) ? mnemonic : undefined;
  }

  /** Removes the backups of all wallets from iCloud. */
  async clear(): Promise<void> {
    await this.iCloud.clearBackup();
    await this.forgetICloud();
  }

  /** Until the next check, no wallet counts as backed up in iCloud. */
  async forgetICloud(): Promise<void> {
    await this.user.$backup.update((records) =>
      records.map((record) => (record.type === 'icloud' ? { ...record, isBackedUp: false } : record)),
    );
  }

  /** Signs out of the drive. */
  logout(): Promise<void> {
    return this.drive.logout();
  }

  /** Undefined when the backup is damaged. */
  private async getMnemonic(backup: BackupEntry): Promise<string | undefined> {
    const payload = this.platform.isIOS() ? backup.payload : await this.drive.getFileContent(backup.id);
    return payload && this.user.decryptMnemonic(payload.mnemonic);
  }

  private async restoresWallet(backups: readonly BackupEntry[]): Promise<boolean> {
    // The browser's mock backups never hold this wallet's phrase.
    if (this.platform.shouldBeMock()) return backups.length > 0;
    const mnemonic = await firstValueFrom(this.user.getMnemonic());
    for (const backup of backups) if ((await this.getMnemonic(backup)) === mnemonic) return true;
    return false;
  }
}
