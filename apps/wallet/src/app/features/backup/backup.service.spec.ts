import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, firstValueFrom, of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { address, otherAddress, otherPhrase, phrase } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { SessionService } from '../unlock/session.service';
import { readPayload } from './backup-format';
import { BackupService } from './backup.service';
import { GoogleDriveService } from './google-drive/google-drive.service';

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
  const logout = vi.fn();

  beforeEach(() => {
    $records = new BehaviorSubject<BackupStatusRecord[]>([]);
    contents = {};
    TestBed.configureTestingModule({
      providers: [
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
        provideZerlin(),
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

  it('does not count the backup of a wallet for the one that replaces it during the check', async () => {
    const zerlin = TestBed.inject(ZerlinService);
    contents = {
      a: () => {
        Object.assign(zerlin, { $address: of(otherAddress), waitForAddress: async () => otherAddress });
        return { mnemonic: `encrypted ${phrase}` };
      },
    };

    await service.checkBackup();

    expect($records.value).toEqual([expect.objectContaining({ address, isBackedUp: true })]);
  });

  it('opens a backup only when it holds the wallet that it names', async () => {
    contents = { a: () => ({ mnemonic: `encrypted ${phrase}` }), b: () => ({ mnemonic: 'encrypted eleven words' }) };

    expect(await service.open(entry('a'))).toBe(phrase);
    expect(await service.open(entry('a', otherAddress))).toBeUndefined();
    expect(await service.open(entry('b'))).toBeUndefined();
  });

  it.each<[string, BackupStatusRecord[], boolean]>([
    ['a check that found no backup', [record(address, false)], false],
    ['the backup of another wallet', [record(otherAddress, true)], false],
    [
      'a manual backup beside a cloud that failed',
      [{ ...record(address, false), type: 'google' }, record(address, true)],
      true,
    ],
  ])('knows from %s whether the wallet has a backup', async (_what, known, hasBackup) => {
    $records.next(known);
    expect(await firstValueFrom(service.hasBackup())).toBe(hasBackup);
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
