import { TestBed } from '@angular/core/testing';
import { startServer, type Server } from '@zerlin/sandbox/server';
import { Drive, accessTokenFor, driveAccount, refusal } from '@zerlin/sandbox/services/drive';
import { of } from 'rxjs';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi, type Mock } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { UserService } from '../../../core/account/user.service';
import { GoogleSignIn } from '../../../core/native/google-sign-in';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { GoogleDriveApiService } from './google-drive-api.service';
import { GoogleDriveService } from './google-drive.service';
import { MissingScopeError } from './missing-scope-error';

describe('GoogleDriveService', () => {
  let server: Server;
  let drive: Drive;
  let service: GoogleDriveService;
  let signIn: Record<'trySilently' | 'ask' | 'signOut', Mock>;

  beforeAll(async () => {
    server = await startServer();
  });
  afterAll(() => server.stop());

  beforeEach(() => {
    drive = new Drive();
    const signedIn = vi.fn().mockResolvedValue(driveAccount);
    signIn = { trySilently: signedIn, ask: vi.fn().mockResolvedValue(driveAccount), signOut: vi.fn() };
    server.add('/sandbox/drive', drive);
    const { fetch } = globalThis;
    vi.stubGlobal('fetch', (url: string, init: RequestInit) => fetch(new URL(url, server.url), init));
    vi.spyOn(console, 'warn').mockReturnValue(undefined);
    TestBed.configureTestingModule({
      providers: [
        { provide: UserService, useValue: { getEncryptedMnemonic: () => of('encrypted') } },
        provideZerlin(),
        { provide: GoogleSignIn, useValue: signIn },
        { provide: WhatPlatformService, useValue: { shouldBeMock: () => false } },
      ],
    });
    service = TestBed.inject(GoogleDriveService);
    return () => vi.unstubAllGlobals();
  });

  /** Creates a folder of an earlier release with that many backups, followed by the other files. */
  function legacyFolder(backups: number, ...others: string[]): void {
    const { id } = drive.putFolder('zerlin');
    for (let date = 1; date <= backups; date++) drive.put(`backup-${address}-${date}`, { parent: id });
    for (const name of others) drive.put(name, { parent: id });
  }

  describe('migrates the backups of earlier releases', () => {
    it('from all their folders', async () => {
      legacyFolder(2);
      legacyFolder(1);

      expect((await service.getBackups()).map(({ date }) => date.getTime())).toEqual([1, 2, 1]);
      expect(drive.named('backup-0x')).toHaveLength(3);
    });

    it.each([
      ['a note', 2, 'what I must not forget'],
      ['a picture on the second page', 100, 'holiday.jpg'],
      ['what is almost named like a backup', 1, 'backup-old-wallet-2019'],
    ])('but leaves %s where it is', async (_what, backups, file) => {
      legacyFolder(backups, file);

      expect(await service.getBackups()).toHaveLength(backups);
      expect(drive.named('zerlin')).toHaveLength(1);
      expect(drive.named(file)).toHaveLength(1);
      expect(drive.named('backup-0x')).toHaveLength(backups);

      await service.getBackups();
      expect(drive.named('backup-0x')).toHaveLength(backups);
    });

    it('and lists them where they are when the drive is full', async () => {
      legacyFolder(3);
      drive.fail('/drive/v3/files/:id/copy', () => refusal('storageQuotaExceeded'));

      expect((await service.getBackups()).map(({ date }) => date.getTime())).toEqual([1, 2, 3]);
      expect(drive.named('backup-0x')).toHaveLength(3);
    });
  });

  it.each(['{"mnemonic": "U2Fs', '{"mnemonic": 5}', 'null'])('finds no backup in the file %s', async (content) => {
    const { id } = drive.put(`backup-${address}-1`, { content, parent: Drive.hidden });

    expect(await service.getFileContent(id)).toBeUndefined();
  });

  const html = { headers: { 'Content-Type': 'text/html' } };
  it.each<[string, Parameters<Drive['fail']>[1]]>([
    ['a hotspot’s page', () => new Response('<html>Welcome to the hotel</html>', html)],
    ['half of the file', () => new Response('{"mnemonic": "U2Fs')],
    ['another document', () => ({ error: 'Sign in first' })],
    ['nothing', () => new Response('')],
    ['an error', 500],
  ])('does not take a backup for damaged when the drive sends %s', async (_what, fault) => {
    const content = '{"mnemonic": "U2FsdGVkX18="}';
    const { id } = drive.put(`backup-${address}-1`, { content, parent: Drive.hidden });
    for (const times of [1, Infinity]) {
      drive.fail('/drive/v3/files/:id', fault, times);
      await expect(service.getFileContent(id)).rejects.toThrow();
    }

    drive.heal();
    expect(await service.getFileContent(id)).toEqual(JSON.parse(content));
  });

  describe('when Google’s boxes are unticked', () => {
    const actions = ['backupMnemonic', 'checkBackup', 'getBackups'] as const;

    it.each(actions)('%s says so, and the next login shows them again, once', async (action) => {
      for (const ticked of [[], ['drive.file']]) {
        signIn.trySilently.mockResolvedValue({ ...driveAccount, accessToken: accessTokenFor(ticked) });
        await expect(service[action]()).rejects.toThrow(MissingScopeError);
        expect(signIn.ask).not.toHaveBeenCalled();

        const api = TestBed.inject(GoogleDriveApiService);
        for (let logins = 0; logins < 2; logins++) await api.login();
        expect(signIn.ask).toHaveBeenCalledOnce();
        signIn.ask.mockClear();
      }
    });

    it.each(actions)('%s tells that from other refusals', async (action) => {
      for (const reason of ['userRateLimitExceeded', 'rateLimitExceeded', 'storageQuotaExceeded'] as const) {
        drive.fail('*', () => refusal(reason));
        await expect(service[action]()).rejects.not.toThrow(MissingScopeError);
      }
      await TestBed.inject(GoogleDriveApiService).login();
      expect(signIn.ask).not.toHaveBeenCalled();
    });
  });

  /** Stands in for uploads, as jsdom can't send their form. The drive then holds `content`. */
  function receiveUploads(content: string): void {
    const upload = vi.spyOn(TestBed.inject(GoogleDriveApiService), 'uploadFile');
    upload.mockImplementation(async (_file, name, parent) => ({ ...drive.put(name, { content, parent }) }));
  }

  it('keeps an upload that could not be read back', async () => {
    receiveUploads('arrived');
    drive.fail('/drive/v3/files/:id', () => new Response('<html>Welcome to the hotel</html>', html), 1);

    await expect(service.backupMnemonic()).rejects.toThrow();
    expect(drive.named('backup-0x')).toHaveLength(1);
  });

  it('counts a new backup before the drive lists it, but only in the account that has it', async () => {
    receiveUploads('{"mnemonic": "encrypted"}');
    await service.backupMnemonic();
    const backups = async () => (await service.checkBackup()).files.length;

    drive.fail('/drive/v3/files', 500);
    await expect(backups()).rejects.toThrow();
    drive.fail('/drive/v3/files', () => ({ files: [] }));
    drive.fail('/drive/v3/files/:id', 500, 1);
    await expect(backups()).rejects.toThrow();
    expect(await backups()).toBe(1);

    drive.fail('/drive/v3/files/:id', 404, 1); // another account
    expect(await backups()).toBe(0);
    expect(await backups()).toBe(1);
    drive.heal();
    expect(await backups()).toBe(1);
    drive.empty();
    expect(await backups()).toBe(0);
  });

  it('signs in only after a sign-out that began before, so that the account stays', async () => {
    let isSignedIn = true;
    let answer!: () => void;
    const current = async () => (isSignedIn ? driveAccount : Promise.reject(new Error('Nobody is signed in')));
    signIn.trySilently.mockImplementation(current).mockImplementationOnce(async () => {
      await new Promise<void>((resolve) => (answer = resolve));
      return current();
    });
    signIn.ask.mockImplementation(async () => ((isSignedIn = true), driveAccount));
    signIn.signOut.mockImplementation(async () => void (isSignedIn = false));

    const leaving = service.logout(); // the session has locked
    const backups = service.getBackups();
    answer();
    await Promise.all([leaving, backups]);

    expect(isSignedIn).toBe(true);
  });

  it('finds the backups on the second page of a listing', async () => {
    const { id } = drive.putFolder('_WalletBackup', Drive.hidden);
    for (let date = 1; date <= 101; date++) drive.put(`backup-${address}-${date}`, { parent: id });

    expect(await service.getBackups()).toHaveLength(101);
    expect((await service.checkBackup()).files[0]!.date).toEqual(new Date(101));
  });

  it.each([{}, { files: [{ name: 'without an id' }] }])('fails when the drive lists %j', async (reply) => {
    drive.fail('/drive/v3/files', () => reply);

    await expect(service.getBackups()).rejects.toThrow('Unexpected reply');
  });

  it('lists the backups of both folders when two phones made one each', async () => {
    for (const date of [1, 2]) {
      drive.put(`backup-${address}-${date}`, { parent: drive.putFolder('_WalletBackup', Drive.hidden).id });
    }

    expect((await service.getBackups()).map(({ date }) => date.getTime())).toEqual([1, 2]);
  });

  it('finds the backups of this wallet wherever the app’s space has them, the newest first', async () => {
    drive.put(`backup-${address}-100`, { parent: Drive.hidden });
    drive.put(`backup-${otherAddress}-200`, { parent: Drive.hidden });
    drive.put(`Copy of backup-${address}-300`, { parent: drive.putFolder('elsewhere', Drive.hidden).id });

    const { files, email } = await service.checkBackup();

    expect(files.map(({ date }) => date.getTime())).toEqual([300, 100]);
    expect(email).toBe(driveAccount.email);
  });
});
