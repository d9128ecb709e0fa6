import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { ErrorHandler, Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../../environments/environment';
import { GoogleSignIn, type GoogleAccount } from '../../../core/native/google-sign-in';
import { isOutage, isRefusal } from '../../../core/platform/failures';
import { fetchReply } from '../../../core/platform/requests';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { readPayload, type EncryptedBackupPayload } from '../backup-format';
import { MissingScopeError } from './missing-scope-error';

const FileReply = v.looseObject({ id: v.pipe(v.string(), v.nonEmpty()), name: v.nullish(v.string(), '') });
export type DriveFile = v.InferOutput<typeof FileReply>;

/** In bytes. */
const SizeReply = v.looseObject({ size: v.string() });

/** One page of a listing. */
const ListReply = v.looseObject({ files: v.array(FileReply), nextPageToken: v.nullish(v.string()) });
export type DriveFileList = v.InferOutput<typeof ListReply>;

/** A full drive and too many requests have status 403, too: only the reason tells them apart. */
const ScopeRefusal = v.looseObject({
  error: v.looseObject({
    errors: v.looseTuple([v.looseObject({ reason: v.picklist(['insufficientPermissions', 'insufficientScopes']) })]),
  }),
});

export const folderType = 'application/vnd.google-apps.folder';

const { url, scopes } = environment.googleDrive;
const filesUrl = `${url}/drive/v3/files`;
const fileUrl = (id: string): string => `${filesUrl}/${encodeURIComponent(id)}`;
const signInOptions = { scopes, webClientId: environment.webIdGoogleDrive };

/** The cloud drive's REST API, one method per request. In a browser, sign-in and reads return mocks. */
@Injectable({ providedIn: 'root' })
export class GoogleDriveApiService {
  private readonly errorHandler = inject(ErrorHandler);
  private readonly googleSignIn = inject(GoogleSignIn);
  private readonly http = inject(HttpClient);
  private readonly isMock = inject(WhatPlatformService).shouldBeMock();
  /** The user left boxes of Google's consent page unticked. A silent sign-in would only give the same token again. */
  private lacksScope = false;
  /** Settles once the last sign-out has ended. */
  private signedOut: Promise<unknown> = Promise.resolve();

  /** Waits for a sign-out that is under way: it would take the account away while that is in use. */
  async login(): Promise<GoogleAccount> {
    if (this.isMock) return (await loadMocks()).account;
    await this.signedOut;
    try {
      if (!this.lacksScope) return await this.googleSignIn.trySilently(signInOptions);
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
      const account = await this.googleSignIn.ask(signInOptions);
      this.lacksScope = false;
      return account;
    } catch (error) {
      console.warn('getDriveAccessToken error', error);
      throw new Error("can't get the drive access token");
    }
  }

  async logout(): Promise<void> {
    const looking = this.trySilentDriveAccess();
    const leaving = looking.then(() => this.googleSignIn.signOut());
    this.signedOut = leaving.catch(() => undefined);
    try {
      await looking;
    } catch {
      console.info('user is not logged in on google drive');
      return;
    }
    leaving.catch((error: unknown) => console.warn('Still signed in on google drive', error));
  }

  async requestFiles(accessToken: string): Promise<DriveFileList> {
    if (this.isMock) return (await loadMocks()).document;
    return this.list(accessToken, {});
  }

  /** Searches the user's visible files. */
  async requestFilesWithQuery(accessToken: string, query: string, pageToken?: string): Promise<DriveFileList> {
    if (this.isMock) return { files: [] };
    return this.list(accessToken, search(query, 'drive', pageToken));
  }

  /** Searches the app's hidden folder. */
  async searchFileInAppFolder(accessToken: string, query: string, pageToken?: string): Promise<DriveFileList> {
    if (this.isMock) return (await loadMocks()).backups;
    try {
      return await this.list(accessToken, search(query, 'appDataFolder', pageToken));
    } catch (error) {
      this.errorHandler.handleError(error);
      throw error;
    }
  }

  async createFolder(accessToken: string, name: string, parents?: string[]): Promise<DriveFile> {
    const folder = { name, mimeType: folderType, ...(parents && { parents }) };
    return fetchReply(FileReply, this.http.post(`${filesUrl}/`, folder, { headers: bearer(accessToken) }));
  }

  async copyFile(accessToken: string, fileId: string, destinationId: string[]): Promise<DriveFile> {
    const body = { parents: destinationId };
    const request = this.http.post(`${fileUrl(fileId)}/copy`, body, { headers: bearer(accessToken) });
    return fetchReply(FileReply, request);
  }

  async deleteFile(accessToken: string, fileId: string): Promise<void> {
    const headers = { ...bearer(accessToken), 'Content-Type': 'application/json' };
    await firstValueFrom(this.http.delete(fileUrl(fileId), { headers, responseType: 'text' }));
  }

  async uploadFile(blobFile: Blob, name: string, parentFolder: string, accessToken: string): Promise<DriveFile> {
    const metadata = JSON.stringify({ name, parents: [parentFolder] });
    const body = new FormData();
    body.append('Metadata', new Blob([metadata], { type: 'application/json' }));
    body.append('Media', blobFile, 'exportZerlin');
    const uploadUrl = `${url}/upload/drive/v3/files?uploadType=multipart`;
    return fetchReply(FileReply, this.http.post(uploadUrl, body, { headers: bearer(accessToken) }));
  }

  /** Undefined when the file is damaged or is no backup. Fails when it did not arrive as the drive holds it. */
  async getFileContent(fileId: string, accessToken: string): Promise<EncryptedBackupPayload | undefined> {
    if (this.isMock) return (await loadMocks()).contentOf(fileId);
    const headers = bearer(accessToken);
    const download = this.http.get(fileUrl(fileId), { params: { alt: 'media' }, headers, responseType: 'arraybuffer' });
    const content = await firstValueFrom(download);
    const payload = parsePayload(new TextDecoder().decode(content));
    if (payload) return payload;
    // A hotspot's login page, or half of the file, also comes with status 200.
    if ((await this.readSize(fileId, accessToken)) !== content.byteLength) {
      throw new Error('The drive did not send the whole file');
    }
    return undefined;
  }

  async hasFile(fileId: string, accessToken: string): Promise<boolean> {
    try {
      await this.readSize(fileId, accessToken);
      return true;
    } catch (error) {
      if (isRefusal(error) && !isOutage(error)) return false;
      throw error;
    }
  }

  private async readSize(fileId: string, accessToken: string): Promise<number> {
    const options = { params: { fields: 'size' }, headers: bearer(accessToken) };
    return Number((await fetchReply(SizeReply, this.http.get(fileUrl(fileId), options))).size);
  }

  /** Every backup and restore begins with a listing, so a missing scope shows here. */
  private async list(accessToken: string, params: Record<string, string>): Promise<DriveFileList> {
    try {
      return await fetchReply(ListReply, this.http.get(filesUrl, { params, headers: bearer(accessToken) }));
    } catch (error) {
      if (!(error instanceof HttpErrorResponse && v.is(ScopeRefusal, error.error))) throw error;
      this.lacksScope = true;
      throw new MissingScopeError('The user has not granted all scopes', { cause: error });
    }
  }
}

const loadMocks = async () => (await import('./google-drive-api.mocks')).GoogleDriveAPIMocks;

const bearer = (accessToken: string) => ({ authorization: `Bearer ${accessToken}` });

function parsePayload(content: string): EncryptedBackupPayload | undefined {
  try {
    return readPayload(JSON.parse(content));
  } catch {
    return undefined;
  }
}

const search = (q: string, spaces: string, pageToken?: string): Record<string, string> => ({
  q,
  spaces,
  corpora: 'user',
  ...(pageToken && { pageToken }),
});
