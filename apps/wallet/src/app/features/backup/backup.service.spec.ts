import { TestBed } from '@angular/core/testing';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { BehaviorSubject, NEVER, firstValueFrom, of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { address, otherAddress, otherPhrase, phrase } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { ZerlinBlockchainProxyService } from '../certificates/zerlin-blockchain-proxy.service';
import { SessionService } from '../unlock/session.service';
import { readPayload } from './backup-format';
import { BackupService } from './backup.service';
import { GoogleDriveService } from './google-drive/google-drive.service';
import { CloudSettingsService } from './icloud/cloud-settings.service';

const record = (owner: string, isBackedUp: boolean): BackupStatusRecord => ({
  address: owner,
  type: 'manual',
  date: 1,
  isBackedUp,
});
const entry = (id: string, owner = address) => ({ id, name: `backup-${owner}-5`, date: new Date(5) });

vi.mock('../../core/platform/first-screen', () => ({ firstScreenShown: async () => undefined }));

describe('BackupService', () => {
  let service: BackupService;
  let $records: BehaviorSubject<BackupStatusRecord[]>;
  let contents: Record<string, () => unknown>;
  let dialogs: FakeDialogs;
  const logout = vi.fn();
  const getCertificatesId = vi.fn<() => Promise<unknown[]>>();
  const ownsCertificates = vi.fn<(chainType: string) => Promise<boolean>>();

  beforeEach(() => {
    localStorage.clear();
    ownsCertificates.mockReset().mockResolvedValue(false);
    $records = new BehaviorSubject<BackupStatusRecord[]>([]);
    contents = {};
    dialogs = new FakeDialogs();
    getCertificatesId.mockReset().mockResolvedValue(['a watch']);
    TestBed.configureTestingModule({
      providers: [
        dialogs.provider,
        { provide: ZerlinBlockchainProxyService, useValue: { ownsCertificates } },
        { provide: CloudSettingsService, useValue: {} },
        {
          provide: GoogleDriveService,
          useValue: {
            checkBackup: async () => ({ files: Object.keys(contents).map((id) => entry(id)), email: 'me@home' }),
            getFileContent: async (id: string) => readPayload(await contents[id]!()),
            logout,
          },
        },
        {
          provide: UserService,
          useValue: {
            $chainType: { get: () => of('testnet') },
            $backup: { get: () => $records },
            getBackups: () => $records,
            getMnemonic: () => of(phrase),
            decryptMnemonic: async (text: string) => (text.startsWith('encrypted ') ? text.slice(10) : undefined),
            setBackup: (date: number, owner: string, isBackedUp: boolean, type: 'google', email?: string) => {
              $records.next([...$records.value, { address: owner, type, email, date, isBackedUp }]);
              return $records;
            },
          },
        },
        { provide: WhatPlatformService, useValue: { isIOS: () => false, shouldBeMock: () => false } },
        provideZerlin({
          getWalletInstance: async () => ({ methods: { getCertificatesId } }),
        }),
      ],
    });
    service = TestBed.inject(BackupService);
  });

  it.each<[string, Record<string, () => unknown>, boolean]>([
    ['a backup of this wallet', { a: () => ({ mnemonic: `encrypted ${phrase}` }) }, true],
    ['nothing', {}, false],
    ['somebody else’s document', { a: () => ({ mnemonic: `encrypted ${otherPhrase}` }) }, false],
    ['another kind of document', { a: () => ({ shopping: ['milk'] }) }, false],
    ['a backup written half', { a: () => undefined }, false],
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

  it('signs out of the drive when the session locks', async () => {
    TestBed.inject(SessionService).resetSession();
    await vi.waitFor(() => expect(logout).toHaveBeenCalledOnce());
  });

  it('notes nothing when the cloud does not answer', async () => {
    contents = { a: () => Promise.reject(new Error('no answer')) };

    await expect(service.checkBackup()).rejects.toThrow('no answer');
    expect($records.value).toEqual([]);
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
      ['has a backup', () => $records.next([record(address, true)])],
      ['owns nothing', noCertificates],
    ])('lets a wallet go that %s', async (_what, prepare) => {
      prepare();

      expect(await service.alertIfImportBackupNotSafe()).toBe(true);
      expect(dialogs.confirm).not.toHaveBeenCalled();
    });

    it.each<[string, BackupStatusRecord[]]>([
      ['no backup', []],
      ['only a check that found no backup', [record(address, false)]],
      ['taken the place of one that had a backup', [record(otherAddress, true)]],
    ])('warns when the wallet has %s', async (_what, known) => {
      $records.next(known);

      expect(await service.alertIfImportBackupNotSafe()).toBe(false);
      dialogs.confirm.mockResolvedValue(true);
      expect(await service.alertIfImportBackupNotSafe()).toBe(true);
      expect(dialogs.confirm).toHaveBeenCalledTimes(2);
    });

    it.each<[string, () => unknown, string]>([
      [
        'owns one on another network of its chain type',
        () => ownsCertificates.mockImplementation(async (type) => type === 'testnet'),
        'description',
      ],
      [
        'shows the test networks and owns one on a main network',
        () => ownsCertificates.mockImplementation(async (type) => type === 'mainnet'),
        'description',
      ],
      [
        'has been promised one',
        () => localStorage.setItem('pendingNfts', '[{"certificateId":1,"network":"norelle"}]'),
        'description',
      ],
      ['can’t ask the indexing API', () => ownsCertificates.mockRejectedValue(new Error('no answer')), 'unknown'],
    ])('warns when the wallet owns nothing on its own network but %s', async (_what, prepare, text) => {
      noCertificates();
      prepare();

      expect(await service.alertIfImportBackupNotSafe()).toBe(false);
      expect(dialogs.confirm.mock.calls).toMatchObject([[{ message: `Import.hazardModal.${text}` }]]);
    });

    it('gives up when there is no network to open the wallet', async () => {
      vi.useFakeTimers();
      Object.assign(TestBed.inject(ZerlinService), { $address: NEVER, $walletInitialize: NEVER });
      const answer = expect(service.alertIfImportBackupNotSafe()).rejects.toThrow();
      await vi.runAllTimersAsync();
      await answer;
      vi.useRealTimers();
    });

    it('leaves no loader behind when the certificates can’t be read', async () => {
      getCertificatesId.mockRejectedValue(new Error('no network'));

      await expect(service.alertIfImportBackupNotSafe()).rejects.toThrow('no network');
      expect(TestBed.inject(LoaderService).isVisible).toBe(false);
    });
  });

  it('hasBackup is true after any check of this wallet, even one that found nothing', async () => {
    $records.next([record(address, false), record(otherAddress, true)]);
    expect(await firstValueFrom(service.hasBackup())).toBe(true);

    $records.next([record(otherAddress, true)]);
    expect(await firstValueFrom(service.hasBackup())).toBe(false);
  });

  it('tells the status of another wallet as soon as that takes the place of this one', async () => {
    const $expectedAddress = new BehaviorSubject(address);
    Object.assign(TestBed.inject(ZerlinService), { $expectedAddress });
    $records.next([record(address, true)]);
    expect(await firstValueFrom(service.$backupCurrentWalletStatus)).toHaveLength(1);

    $expectedAddress.next(otherAddress);
    expect(await firstValueFrom(service.$backupCurrentWalletStatus)).toEqual([]);
  });
});
