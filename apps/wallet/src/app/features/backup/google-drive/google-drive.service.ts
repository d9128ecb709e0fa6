import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import type { BackupStore } from '../backup-cloud';
import {
  backupName,
  isBackupName,
  newestFirst,
  readBackupName,
  type BackupEntry,
  type EncryptedBackupPayload,
} from '../backup-format';
import { GoogleDriveApiService, folderType, type DriveFile, type DriveFileList } from './google-drive-api.service';
import { MissingScopeError } from './missing-scope-error';

export type DriveBackup = DriveFile & BackupEntry;

const backupFolderName = '_WalletBackup';

function childrenOf(...folderIds: string[]): string {
  const parents = folderIds.map((id) => `'${id}' in parents`).join(' or ');
  return `trashed=false and ${folderIds.length > 1 ? `(${parents})` : parents}`;
}

const withDate = (file: DriveFile): DriveBackup => ({ ...file, date: readBackupName(file.name).date });

/** Keeps backups in the app's hidden folder of the user's cloud drive. */
@Injectable({ providedIn: 'root' })
export class GoogleDriveService implements BackupStore {
  private readonly api = inject(GoogleDriveApiService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);
  /** The drive lists a new file some seconds late. Until then, checks ask for it by its id. */
  private written?: DriveBackup;

  /** Fails unless the drive returns what was written. */
  async backupMnemonic(): Promise<DriveFile> {
    const { accessToken } = await this.api.login();
    const folderId = await this.getZerlinBackupDriveFolder(accessToken);
    const payload: EncryptedBackupPayload = { mnemonic: await firstValueFrom(this.user.getEncryptedMnemonic()) };
    const content = new Blob([JSON.stringify(payload, null, 2)], { type: 'application/json' });
    const name = await this.createBackupName();
    const file = await this.api.uploadFile(content, name, folderId, accessToken);
    await this.readBack(file, payload, accessToken);
    this.written = withDate({ ...file, name });
    return file;
  }

  async checkBackup(): Promise<{ files: DriveBackup[]; email: string }> {
    const files = await this.getBackupActualWallet();
    if (!files) throw new Error('The drive has no place for backups');
    const { written } = this;
    if (files.some(({ id }) => id === written?.id)) this.written = undefined;
    else if (written && (await this.isInDrive(written))) files.push(written);
    return { files: newestFirst(files), email: await this.getDriveMail() };
  }

  /** The backups of all wallets. Migrates those of earlier releases first. */
  async getBackups(): Promise<DriveBackup[]> {
    const { accessToken } = await this.api.login();
    const folderIds = await this.backupFolders(accessToken);
    const legacyFolders = await this.getLegacyZerlinDriveFolders(accessToken);
    const unmoved = await this.cleanZerlinFolder(legacyFolders, folderIds[0]!, accessToken);
    const files = await this.searchHidden(accessToken, childrenOf(...folderIds));
    return [...files, ...unmoved].map(withDate);
  }

  getBackupsId(): Promise<BackupEntry[]> {
    return this.getBackups();
  }

  async getBackupActualWallet(): Promise<DriveBackup[] | undefined> {
    const { accessToken } = await this.api.login();
    try {
      await this.getZerlinBackupDriveFolder(accessToken);
    } catch (error) {
      if (error instanceof MissingScopeError) throw error;
      return undefined;
    }
    const address = await this.zerlin.waitForAddress();
    return (await this.searchHidden(accessToken, `name contains '${address}'`)).map(withDate);
  }

  async getFileContent(fileId: string): Promise<EncryptedBackupPayload | undefined> {
    const { accessToken } = await this.api.login();
    return this.api.getFileContent(fileId, accessToken);
  }

  async getDriveMail(): Promise<string> {
    return (await this.api.login()).email;
  }

  signInSilently(): Promise<unknown> {
    return this.api.trySilentDriveAccess();
  }

  logout(): Promise<void> {
    return this.api.logout();
  }

  async createBackupName(date = Date.now()): Promise<string> {
    return backupName(await this.zerlin.waitForAddress(), date);
  }

  async getZerlinBackupDriveFolder(accessToken: string): Promise<string> {
    return (await this.backupFolders(accessToken))[0]!;
  }

  async getLegacyZerlinDriveFolders(accessToken: string): Promise<DriveFile[]> {
    const query = `trashed=false and name='zerlin' and mimeType='${folderType}'`;
    return allPages((page) => this.api.requestFilesWithQuery(accessToken, query, page));
  }

  /**
   * Moves the backups of earlier releases into the hidden folder, and returns those that could not be moved (a full
   * drive refuses copies). The old folder is never deleted: it may hold the user's own files, which this app can't see.
   */
  async cleanZerlinFolder(folders: DriveFile[], backupFolderId: string, accessToken: string): Promise<DriveFile[]> {
    const backups: DriveFile[] = [];
    for (const { id } of folders) {
      const files = await allPages((page) => this.api.requestFilesWithQuery(accessToken, childrenOf(id), page));
      backups.push(...files.filter(({ name }) => isBackupName(name)));
    }
    if (!backups.length) return [];

    const copies = new Map<string, string>();
    try {
      for (const { id } of backups) copies.set(id, (await this.api.copyFile(accessToken, id, [backupFolderId])).id);
    } catch (error) {
      console.warn('Not every backup of an earlier release was copied', error);
    }
    const arrived = await this.searchHidden(accessToken, childrenOf(backupFolderId));
    const isMoved = ({ id }: DriveFile): boolean => arrived.some((copy) => copy.id === copies.get(id));
    for (const { id } of backups.filter(isMoved)) {
      await this.api.deleteFile(accessToken, id).catch((error: unknown) => console.warn('Copied, not moved', error));
    }
    return backups.filter((backup) => !isMoved(backup));
  }

  /** Usually one folder. Two phones that look for it at the same time create one each, and both may hold backups. */
  private async backupFolders(accessToken: string): Promise<string[]> {
    const query = `trashed=false and name='${backupFolderName}'`;
    const folders = await this.searchHidden(accessToken, query);
    if (folders.length) return folders.map(({ id }) => id);
    return [(await this.api.createFolder(accessToken, backupFolderName, ['appDataFolder'])).id];
  }

  private searchHidden(accessToken: string, query: string): Promise<DriveFile[]> {
    return allPages((page) => this.api.searchFileInAppFolder(accessToken, query, page));
  }

  /** False once the file is deleted, and while another account is signed in. */
  private async isInDrive({ id }: DriveFile): Promise<boolean> {
    const { accessToken } = await this.api.login();
    return this.api.hasFile(id, accessToken);
  }

  /** Verifies an upload, and deletes the file if it differs, so that it is not listed as a backup later. */
  private async readBack({ id }: DriveFile, { mnemonic }: EncryptedBackupPayload, accessToken: string): Promise<void> {
    const stored = await this.api.getFileContent(id, accessToken);
    if (stored?.mnemonic === mnemonic) return;
    await this.api.deleteFile(accessToken, id).catch(() => undefined);
    throw new Error('The drive does not give back what was written');
  }
}

/** The drive may leave a page empty and name a further one. */
async function allPages(list: (pageToken?: string) => Promise<DriveFileList>): Promise<DriveFile[]> {
  const files: DriveFile[] = [];
  let page: DriveFileList | undefined;
  do {
    page = await list(page?.nextPageToken ?? undefined);
    files.push(...page.files);
  } while (page.nextPageToken);
  return files;
}
