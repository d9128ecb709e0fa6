import { Injectable, inject } from '@angular/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import type { GoogleAccount } from '../../native/google-sign-in';
import {
  backupName,
  isBackupName,
  newestFirst,
  readBackupName,
  type BackupEntry,
  type EncryptedBackupPayload,
} from '../backup-service/backup-name';
import { UserService } from '../user-service/user.service';
import { ZerlinService } from '../zerlin-service/zerlin.service';
import { GoogleDriveApiService, folderType, type DriveFile, type DriveFileList } from './google-drive-api.service';

export type DriveBackup = DriveFile & BackupEntry;

/** A folder in which earlier releases kept backups, where the user sees it and may have put other things. */
interface LegacyFolder {
  id: string;
  backups: DriveFile[];
  holdsOtherFiles: boolean;
}

const backupFolderName = '_WalletBackup';

const childrenOf = (folderId: string): string => `trashed=false and '${folderId}' in parents`;
const withDate = (file: DriveFile): DriveBackup => ({ ...file, date: readBackupName(file.name).date });

/** Keeps backups in the user's cloud drive, where the drive shows them to this app alone. */
@Injectable({ providedIn: 'root' })
export class GoogleDriveService {
  private readonly api = inject(GoogleDriveApiService);
  private readonly loader = inject(LoaderService);
  private readonly toaster = inject(ToasterService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  /** Gives the new file, or tells the user that there is none and gives nothing. */
  async backupMnemonic(): Promise<DriveFile | undefined> {
    try {
      const { accessToken } = await this.api.login();
      const folderId = await this.getZerlinBackupDriveFolder(accessToken);
      const payload: EncryptedBackupPayload = { mnemonic: await firstValueFrom(this.user.getEncryptedMnemonic()) };
      const content = new Blob([JSON.stringify(payload, null, 2)], { type: 'application/json' });
      const file = await this.api.uploadFile(content, await this.createBackupName(), folderId, accessToken);
      await this.readBack(file, payload, accessToken);
      return file;
    } catch (error) {
      console.warn('No backup was written', error);
      this.loader.dismiss();
      this.toaster.show({ message: 'Backup.failed', duration: 2000 });
      return undefined;
    }
  }

  async checkBackup(): Promise<{ files: DriveBackup[]; email: string }> {
    const files = await this.getBackupActualWallet();
    if (!files) throw new Error('The drive has no place for backups');
    return { files: newestFirst(files), email: await this.getDriveMail() };
  }

  /** All backups, of whatever wallet. Those of earlier releases are brought along. */
  async getBackups(): Promise<DriveBackup[]> {
    const account = await this.api.login();
    const folderId = await this.getZerlinBackupDriveFolder(account.accessToken);
    const legacyFolders = await this.getLegacyZerlinDriveFolders(account.accessToken);
    if (legacyFolders.length) await this.cleanZerlinFolder(legacyFolders, folderId, account);
    const { files } = await this.api.searchFileInAppFolder(account.accessToken, childrenOf(folderId));
    return files.map(withDate);
  }

  async getBackupActualWallet(): Promise<DriveBackup[] | undefined> {
    const { accessToken } = await this.api.login();
    try {
      await this.getZerlinBackupDriveFolder(accessToken);
    } catch {
      return undefined;
    }
    const address = await firstValueFrom(this.zerlin.$address);
    const { files } = await this.api.searchFileInAppFolder(accessToken, `name contains '${address}'`);
    return files.map(withDate);
  }

  async getFileContent(fileId: string): Promise<Partial<EncryptedBackupPayload> | null> {
    const { accessToken } = await this.api.login();
    return this.api.getFileContent(fileId, accessToken);
  }

  async getDriveMail(): Promise<string> {
    return (await this.api.login()).email;
  }

  logout(): Promise<void> {
    return this.api.logout();
  }

  async createBackupName(date = Date.now()): Promise<string> {
    return backupName(await firstValueFrom(this.zerlin.$address), date);
  }

  async getZerlinBackupDriveFolder(accessToken: string): Promise<string> {
    const query = `trashed=false and name='${backupFolderName}'`;
    const { files } = await this.api.searchFileInAppFolder(accessToken, query);
    const folder = files[0] ?? (await this.api.createFolder(accessToken, backupFolderName, ['appDataFolder']));
    return folder.id;
  }

  async getLegacyZerlinDriveFolders(accessToken: string): Promise<DriveFile[]> {
    const query = `trashed=false and name='zerlin' and mimeType='${folderType}'`;
    return (await this.api.requestFilesWithQuery(accessToken, query)).files;
  }

  /** Moves the backups of earlier releases: what was copied goes, and what else lies beside it stays. */
  async cleanZerlinFolder(folders: DriveFile[], backupFolderId: string, account: GoogleAccount): Promise<void> {
    const { accessToken } = account;
    const kept: LegacyFolder[] = [];
    for (const { id } of folders) {
      const files = await allPages((page) => this.api.requestFilesWithQuery(accessToken, childrenOf(id), page));
      const backups = files.filter(({ name }) => isBackupName(name));
      if (backups.length) kept.push({ id, backups, holdsOtherFiles: backups.length < files.length });
    }
    const backups = kept.flatMap((folder) => folder.backups);
    if (!backups.length) return;
    for (const { id } of backups) await this.api.copyFile(accessToken, id, [backupFolderId]);

    const arrived = await allPages((page) =>
      this.api.searchFileInAppFolder(accessToken, childrenOf(backupFolderId), page),
    );
    const addresses = new Set(arrived.map(({ name }) => readBackupName(name).address));
    if (backups.every(({ name }) => addresses.has(readBackupName(name).address))) {
      await this.deleteLegacyFolders(account, kept);
    }
  }

  /** Deleting a folder destroys all that lies in it, so one that holds more loses the copied files alone. */
  async deleteLegacyFolders({ accessToken }: GoogleAccount, folders: LegacyFolder[]): Promise<void> {
    const copied = folders.flatMap(({ id, backups, holdsOtherFiles }) =>
      holdsOtherFiles ? backups.map((file) => file.id) : [id],
    );
    for (const id of copied) await this.api.deleteFile(accessToken, id);
  }

  /** A file that doesn't give back what was written is no backup, and must not be taken for one later. */
  private async readBack({ id }: DriveFile, { mnemonic }: EncryptedBackupPayload, accessToken: string): Promise<void> {
    const stored = await this.api.getFileContent(id, accessToken).catch((error: unknown) => {
      if (error instanceof SyntaxError) return null;
      throw error;
    });
    if (stored?.mnemonic === mnemonic) return;
    await this.api.deleteFile(accessToken, id).catch(() => undefined);
    throw new Error('The drive does not give back what was written');
  }
}

async function allPages(list: (pageToken?: string) => Promise<DriveFileList>): Promise<DriveFile[]> {
  const files: DriveFile[] = [];
  let page: DriveFileList | undefined;
  do {
    page = await list(page?.nextPageToken);
    files.push(...page.files);
  } while (page.nextPageToken);
  return files;
}
