import { TestBed } from '@angular/core/testing';
import { AlertController } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { BehaviorSubject, firstValueFrom, of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { SessionService } from '../unlock/session.service';
import { BackupService } from './backup.service';
import { GoogleDriveService } from './google-drive/google-drive.service';
import { CloudSettingsService } from './icloud/cloud-settings.service';

const phrase = 'legal winner thank year wave sausage worth useful legal winner thank yellow';
const otherPhrase = 'letter advice cage absurd amount doctor acoustic avoid letter advice cage above';
const address = '0x58A57ed9d8d624cBD12e2C467D34787555bB1b25';
const otherAddress = '0x3061750d3dF69ef7B8d4407CB7f3F879Fd9d2398';

const record = (owner: string, isBackedUp: boolean): BackupStatusRecord => ({
  address: owner,
  type: 'manual',
  date: 1,
  isBackedUp,
});
const entry = (id: string, owner = address) => ({ id, name: `backup-${owner}-5`, date: new Date(5) });

describe('BackupService', () => {
  let service: BackupService;
  let records: BackupStatusRecord[];
  let $address: BehaviorSubject<string>;
  let contents: Record<string, () => unknown>;
  let answer: string;
  const createAlert = vi.fn();
  const logout = vi.fn();
  const getCertificatesId = vi.fn<() => Promise<unknown[]>>();

  beforeEach(() => {
    records = [];
    $address = new BehaviorSubject(address);
    contents = {};
    answer = 'cancel';
    createAlert
      .mockReset()
      .mockImplementation(async () => ({ present: vi.fn(), onDidDismiss: async () => ({ role: answer }) }));
    getCertificatesId.mockReset().mockResolvedValue(['a watch']);
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: AlertController, useValue: { create: createAlert } },
        { provide: CloudSettingsService, useValue: {} },
        {
          provide: GoogleDriveService,
          useValue: {
            checkBackup: async () => ({ files: Object.keys(contents).map((id) => entry(id)), email: 'me@home' }),
            getFileContent: async (id: string) => contents[id]!(),
            logout,
          },
        },
        {
          provide: UserService,
          useValue: {
            getBackups: () => of(records),
            getMnemonic: () => of(phrase),
            decryptMnemonic: (text: string) => {
              if (!text.startsWith('encrypted ')) throw new Error('This is no encrypted text');
              return text.slice(10);
            },
            setBackup: (date: number, owner: string, isBackedUp: boolean, type: 'google', email?: string) =>
              of((records = [...records, { address: owner, type, email, date, isBackedUp }])),
          },
        },
        { provide: WhatPlatformService, useValue: { isIOS: () => false, shouldBeMock: () => false } },
        {
          provide: ZerlinService,
          useValue: {
            $address,
            getWalletInstance: async () => ({ methods: { getCertificatesId } }),
            addressOf: async (mnemonic: string) => (mnemonic === phrase ? address : otherAddress),
          },
        },
      ],
    });
    service = TestBed.inject(BackupService);
  });

  it.each<[string, Record<string, () => unknown>, boolean]>([
    ['a backup of this wallet', { a: () => ({ mnemonic: `encrypted ${phrase}` }) }, true],
    ['nothing', {}, false],
    ['somebody else’s document', { a: () => ({ mnemonic: `encrypted ${otherPhrase}` }) }, false],
    ['another kind of document', { a: () => ({ shopping: ['milk'] }) }, false],
    ['a backup written half', { a: () => JSON.parse('{"mnemonic": "encr') }, false],
    [
      'an older backup beside a damaged one',
      { a: () => ({ mnemonic: 'encr' }), b: () => ({ mnemonic: `encrypted ${phrase}` }) },
      true,
    ],
  ])('finds %s in the cloud', async (_what, found, isBackedUp) => {
    contents = found;

    await service.checkBackup();

    const [status] = await firstValueFrom(service.$backupCurrentWalletStatus);
    expect(status).toMatchObject({ address, type: 'google', email: 'me@home', isBackedUp });
  });

  it('signs out of the drive when the session locks', () => {
    expect(logout).not.toHaveBeenCalled();
    TestBed.inject(SessionService).resetSession();
    expect(logout).toHaveBeenCalledOnce();
  });

  it('notes nothing when the cloud does not answer', async () => {
    contents = { a: () => Promise.reject(new Error('no answer')) };

    await expect(service.checkBackup()).rejects.toThrow('no answer');
    expect(records).toEqual([]);
  });

  it('opens a backup only when it holds the wallet that it names', async () => {
    contents = { a: () => ({ mnemonic: `encrypted ${phrase}` }), b: () => ({ mnemonic: 'encrypted eleven words' }) };

    expect(await service.open(entry('a'))).toBe(phrase);
    expect(await service.open(entry('a', otherAddress))).toBeUndefined();
    expect(await service.open(entry('b'))).toBeUndefined();
  });

  describe('before another wallet takes the place of this one', () => {
    const noCertificates = (): void => void getCertificatesId.mockResolvedValue([]);

    it.each<[string, () => void]>([
      ['has a backup', () => void (records = [record(address, true)])],
      ['owns nothing', noCertificates],
    ])('lets a wallet go that %s', async (_what, prepare) => {
      prepare();
      service.init('mainnet');

      expect(await service.alertIfImportBackupNotSafe()).toBe(true);
      expect(createAlert).not.toHaveBeenCalled();
    });

    it.each<[string, BackupStatusRecord[]]>([
      ['no backup', []],
      ['been looked for a backup in vain', [record(address, false)]],
      ['taken the place of one that had a backup', [record(otherAddress, true)]],
    ])('warns when the wallet has %s', async (_what, known) => {
      records = known;
      service.init('mainnet');

      expect(await service.alertIfImportBackupNotSafe()).toBe(false);
      answer = 'confirm';
      expect(await service.alertIfImportBackupNotSafe()).toBe(true);
      expect(createAlert).toHaveBeenCalledTimes(2);
    });

    it('gives up when there is no network to open the wallet', async () => {
      vi.useFakeTimers();
      const answer = expect(service.alertIfImportBackupNotSafe()).rejects.toThrow();
      await vi.runAllTimersAsync();
      await answer;
      vi.useRealTimers();
    });

    it('leaves no loader behind when the certificates can’t be read', async () => {
      getCertificatesId.mockRejectedValue(new Error('no network'));
      service.init('mainnet');

      await expect(service.alertIfImportBackupNotSafe()).rejects.toThrow('no network');
      expect(TestBed.inject(LoaderService).loader$.value).toBe(false);
    });
  });

  it('counts any look for a backup as one, for those who ask whether to remind of it', async () => {
    records = [record(address, false), record(otherAddress, true)];
    service.init('mainnet');
    expect(await firstValueFrom(service.hasBackup())).toBe(true);

    records = [record(otherAddress, true)];
    service.init('mainnet');
    expect(await firstValueFrom(service.hasBackup())).toBe(false);
  });
});
