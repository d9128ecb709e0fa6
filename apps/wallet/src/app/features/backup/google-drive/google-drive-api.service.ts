import { HttpClient } from '@angular/common/http';
import { ErrorHandler, Injectable, inject } from '@angular/core';
import { firstValueFrom, timeout, type Observable } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { GoogleSignIn, type GoogleAccount } from '../../../core/native/google-sign-in';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import type { EncryptedBackupPayload } from '../backup-name';

export interface DriveFile {
  kind?: string;
  id: string;
  name: string;
  mimeType?: string;
}

/** One page of a listing. */
export interface DriveFileList {
  files: DriveFile[];
  nextPageToken?: string;
}

export const folderType = 'application/vnd.google-apps.folder';

const { url, scopes } = environment.googleDrive;
const filesUrl = `${url}/drive/v3/files`;
const fileUrl = (id: string): string => `${filesUrl}/${encodeURIComponent(id)}`;
const signInOptions = { scopes, webClientId: environment.webIdGoogleDrive };
const timeLimit = 30_000;

/** The user's cloud drive, one method a request. In a browser, sign-in and reading are answered with canned files. */
@Injectable({ providedIn: 'root' })
export class GoogleDriveApiService {
  private readonly errorHandler = inject(ErrorHandler);
  private readonly googleSignIn = inject(GoogleSignIn);
  private readonly http = inject(HttpClient);
  private readonly isMock = inject(WhatPlatformService).shouldBeMock();

  async login(): Promise<GoogleAccount> {
    if (this.isMock) return (await canned()).account;
    try {
      return await this.googleSignIn.trySilently(signInOptions);
    } catch (error) {
      console.warn('trySilentDriveAccess error', error);
    }
    return this.getDriveAccessToken();
  }

  async trySilentDriveAccess(): Promise<GoogleAccount> {
    try {
      return await this.googleSignIn.trySilently(signInOptions);
    } catch {
      throw new Error("can't get the drive access token from silent login");
    }
  }

  async getDriveAccessToken(): Promise<GoogleAccount> {
    try {
      return await this.googleSignIn.ask(signInOptions);
    } catch (error) {
      console.warn('getDriveAccessToken error', error);
      throw new Error("can't get the drive access token");
    }
  }

  async logout(): Promise<void> {
    try {
      await this.trySilentDriveAccess();
    } catch {
      console.info('user is not logged in on google drive');
      return;
    }
    this.googleSignIn.signOut().catch((error: unknown) => console.warn('Still signed in on google drive', error));
  }

  async requestFiles(accessToken: string): Promise<DriveFileList> {
    if (this.isMock) return (await canned()).document;
    return this.list(accessToken, {});
  }

  /** Searches what the user sees of the drive. */
  async requestFilesWithQuery(accessToken: string, query: string, pageToken?: string): Promise<DriveFileList> {
    if (this.isMock) return { files: [] };
    return this.list(accessToken, search(query, 'drive', pageToken));
  }

  /** Searches what the drive keeps for this app alone. */
  async searchFileInAppFolder(accessToken: string, query: string, pageToken?: string): Promise<DriveFileList> {
    if (this.isMock) return (await canned()).backups;
    try {
      return await this.list(accessToken, search(query, 'appDataFolder', pageToken));
    } catch (error) {
      this.errorHandler.handleError(error);
      throw error;
    }
  }

  async createFolder(accessToken: string, name: string, parents?: string[]): Promise<DriveFile> {
    const folder = { name, mimeType: folderType, ...(parents && { parents }) };
    return readFile(await answer(this.http.post<unknown>(`${filesUrl}/`, folder, { headers: bearer(accessToken) })));
  }

  async copyFile(accessToken: string, fileId: string, destinationId: string[]): Promise<DriveFile> {
    const body = { parents: destinationId };
    const request = this.http.post<unknown>(`${fileUrl(fileId)}/copy`, body, { headers: bearer(accessToken) });
    return readFile(await answer(request));
  }

  async deleteFile(accessToken: string, fileId: string): Promise<void> {
    const headers = { ...bearer(accessToken), 'Content-Type': 'application/json' };
    await answer(this.http.delete(fileUrl(fileId), { headers, responseType: 'text' }));
  }

  async uploadFile(blobFile: Blob, name: string, parentFolder: string, accessToken: string): Promise<DriveFile> {
    const metadata = JSON.stringify({ name, parents: [parentFolder] });
    const body = new FormData();
    body.append('Metadata', new Blob([metadata], { type: 'application/json' }));
    body.append('Media', blobFile, 'exportZerlin');
    const uploadUrl = `${url}/upload/drive/v3/files?uploadType=multipart`;
    return readFile(await answer(this.http.post<unknown>(uploadUrl, body, { headers: bearer(accessToken) })));
  }

  /** Fails with a `SyntaxError` when the file is not whole. */
  async getFileContent(fileId: string, accessToken: string): Promise<Partial<EncryptedBackupPayload> | null> {
    if (this.isMock) return (await canned()).contentOf(fileId);
    const options = { params: { alt: 'media' }, headers: bearer(accessToken), responseType: 'text' } as const;
    return JSON.parse(await answer(this.http.get(fileUrl(fileId), options))) as Partial<EncryptedBackupPayload> | null;
  }

  private async list(accessToken: string, params: Record<string, string>): Promise<DriveFileList> {
    return readList(await answer(this.http.get<unknown>(filesUrl, { params, headers: bearer(accessToken) })));
  }
}

const canned = async () => (await import('./google-drive-api.mocks')).GoogleDriveAPIMocks;

const bearer = (accessToken: string) => ({ authorization: `Bearer ${accessToken}` });

const answer = <T>(request: Observable<T>): Promise<T> => firstValueFrom(request.pipe(timeout(timeLimit)));

const search = (q: string, spaces: string, pageToken?: string): Record<string, string> => ({
  q,
  spaces,
  corpora: 'user',
  ...(pageToken && { pageToken }),
});

function readList(reply: unknown): DriveFileList {
  const { files, nextPageToken } = (reply ?? {}) as Partial<Record<keyof DriveFileList, unknown>>;
  if (!Array.isArray(files)) throw new Error('The drive answers with something else than files');
  return { files: files.map(readFile), ...(typeof nextPageToken === 'string' && { nextPageToken }) };
}

function readFile(reply: unknown): DriveFile {
  const file = (reply ?? {}) as Partial<DriveFile>;
  if (typeof file.id !== 'string' || !file.id) throw new Error('The drive answers with something else than a file');
  return { ...file, id: file.id, name: String(file.name ?? '') };
}
