import { InjectionToken, inject } from '@angular/core';
import type { Observable } from 'rxjs';
import type { BackupStatusRecord } from '../../core/account/user.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import type { BackupEntry, EncryptedBackupPayload } from './backup-format';
import { GoogleDrive } from './google-drive/google-drive';
import { ICloud } from './icloud/icloud';

/**
 * The cloud that keeps the backups of this phone. To add another, implement it in a folder and choose it here. This much
 * of it is part of the first screen; `store()` loads the rest on first use.
 */
export const BackupCloud = new InjectionToken<BackupCloud>('BackupCloud', {
  factory: () => (inject(WhatPlatformService).isIOS() ? new ICloud() : new GoogleDrive()),
});

/** How one cloud differs from another. */
export interface BackupCloud {
  /** The type of its records in `UserService.$backup`. */
  readonly type: Exclude<BackupStatusRecord['type'], 'manual'>;
  /** A cloud without a sign-in is also asked unprompted: at a first start, before a claim, and for a lost phrase. */
  readonly needsSignIn: boolean;
  /** Whether the pages for backup and import show it. */
  readonly $isOffered: Observable<boolean>;
  /** Translation keys. */
  readonly texts: {
    readonly name: string;
    readonly lookForBackup: string;
    readonly isBackedUp: string;
    readonly noBackup: string;
    /** Advises the user, after a backup, to write the phrase down too. */
    readonly alsoManually: string;
    /** Says that a wallet whose phrase is lost can be restored. Only for a cloud without a sign-in. */
    readonly lostWalletFound?: string;
  };
  store(): Promise<BackupStore>;
  /** Follows what happens to the backups in the cloud, as long as the app runs. */
  watch?(): Promise<void>;
}

/** Reads and writes the backups in a cloud. */
export interface BackupStore {
  /** Rejects unless the cloud returns what was written. */
  backupMnemonic(): Promise<unknown>;
  /** Lists the backups of all wallets. */
  getBackupsId(): Promise<BackupEntry[]>;
  /** Finds the backups of the current wallet. `email` is that of the account, if the cloud tells it. */
  checkBackup(): Promise<{ files: BackupEntry[]; email?: string }>;
  /** Reads one backup; undefined if it is damaged. A cloud that lists backups with their `payload` doesn't need it. */
  getFileContent?(id: string): Promise<EncryptedBackupPayload | undefined>;
  /** Rejects if the user would have to be asked. */
  signInSilently?(): Promise<unknown>;
  logout?(): Promise<void>;
  /** Removes the backups of all wallets. */
  clearBackup?(): Promise<void>;
}
