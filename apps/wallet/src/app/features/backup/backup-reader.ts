import { Injectable, inject } from '@angular/core';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { firstValueFrom } from 'rxjs';
import { addressOfPhrase } from '../../core/account/address-of-phrase';
import { loadPhraseCheck } from '../../core/account/phrase-check';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { BackupCloud } from './backup-cloud';
import { readBackupName, type BackupEntry } from './backup-format';

/** Decrypts and checks the backups in the cloud. `BackupService` loads it on first use. */
@Injectable({ providedIn: 'root' })
export class BackupReader {
  private readonly cloud = inject(BackupCloud);
  private readonly platform = inject(WhatPlatformService);
  private readonly user = inject(UserService);

  /** Looks for a backup that restores the current wallet. */
  async check(): Promise<Pick<BackupStatusRecord, 'type' | 'email' | 'isBackedUp'>> {
    const { files, email } = await (await this.cloud.store()).checkBackup();
    return { type: this.cloud.type, email, isBackedUp: await this.restoresWallet(files) };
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

  /** Undefined when the backup is damaged. */
  private async getMnemonic(backup: BackupEntry): Promise<string | undefined> {
    const store = await this.cloud.store();
    const payload = store.getFileContent ? await store.getFileContent(backup.id) : backup.payload;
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
