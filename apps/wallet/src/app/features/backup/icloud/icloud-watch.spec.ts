import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, Subject, firstValueFrom, of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { address, otherAddress, otherPhrase, phrase } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { UserService, type BackupStatusRecord } from '../../../core/account/user.service';
import { CloudStore, type CloudChange } from '../../../core/native/cloud-store';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { BackupService } from '../backup.service';

vi.mock('../../../core/platform/first-screen', () => ({ firstScreenShown: async () => undefined }));

const backupOf = (owner: string, mnemonic: string, date = 5) => ({ [`${owner}-${date}`]: { mnemonic } });
const someoneElses = backupOf(otherAddress, `encrypted ${otherPhrase}`);
const own = backupOf(address, `encrypted ${phrase}`);

describe('The watch over iCloud', () => {
  let document: Record<string, unknown>;
  let $changed: Subject<CloudChange>;
  let $records: BehaviorSubject<BackupStatusRecord[]>;
  let service: BackupService;
  const load = vi.fn<() => Promise<unknown>>();

  beforeEach(() => {
    vi.useFakeTimers({ now: 1_700_000_000_000 });
    vi.spyOn(console, 'warn').mockReturnValue(undefined);
    document = {};
    load.mockReset().mockImplementation(async () => structuredClone(document));
    $changed = new Subject();
    $records = new BehaviorSubject<BackupStatusRecord[]>([]);
    const save = async (members: object, overwrite = false): Promise<void> => {
      document = { ...(!overwrite && document), ...members };
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: CloudStore, useValue: { load, save, $changed } },
        {
          provide: UserService,
          useValue: {
            $backup: {
              get: () => $records,
              update: async (change: (records: BackupStatusRecord[]) => BackupStatusRecord[]) =>
                $records.next(change($records.value)),
            },
            getMnemonic: () => of(phrase),
            getEncryptedMnemonic: () => of(`encrypted ${phrase}`),
            decryptMnemonic: async (text: string) => (text.startsWith('encrypted ') ? text.slice(10) : undefined),
            setBackup: (date: number, owner: string, isBackedUp: boolean, type: 'icloud') => {
              $records.next([{ address: owner, type, date, isBackedUp }]);
              return $records;
            },
          },
        },
        { provide: WhatPlatformService, useValue: { isIOS: () => true, shouldBeMock: () => false } },
        provideZerlin(),
      ],
    });
    service = TestBed.inject(BackupService);
    return () => {
      vi.useRealTimers();
      vi.restoreAllMocks();
    };
  });

  const pass = (milliseconds = 100) => vi.advanceTimersByTimeAsync(milliseconds);
  const isBackedUp = async () => (await firstValueFrom(service.$backupCurrentWalletStatus))[0]?.isBackedUp;
  const holdsOwnBackup = () => Object.keys(document).some((key) => key.startsWith(address));

  async function backUp(): Promise<void> {
    await vi.dynamicImportSettled();
    await service.backupMnemonic();
    await service.checkBackup();
    expect(await isBackedUp()).toBe(true);
    await pass();
  }

  /** iCloud replaces what the phone has stored. */
  async function sync(content: object, isOtherAccount = false): Promise<void> {
    document = { ...content };
    $changed.next({ isOtherAccount });
    await pass();
  }

  it.each([
    ['empty', {}],
    ['with a backup of another wallet', someoneElses],
    ['with a damaged backup of this wallet', backupOf(address, 'encr')],
    ['cleared long ago', { clearedAt: 1 }],
  ])('renews a backup that the first download has discarded: it came %s', async (_what, content) => {
    await backUp();
    await sync(content);

    expect(document).toMatchObject({ ...content, ...backupOf(address, `encrypted ${phrase}`, Date.now() - 100) });
    expect(await isBackedUp()).toBe(true);
  });

  it('does not hand the phrase to another account, but no longer says that the wallet is backed up', async () => {
    await backUp();
    await sync(someoneElses, true);
    await sync(someoneElses);

    expect(document).toEqual(someoneElses);
    expect(await isBackedUp()).toBe(false);
  });

  it('does not hand it over either if iCloud was silent when the account changed', async () => {
    await backUp();
    load.mockRejectedValueOnce(new Error('not now'));
    await sync(someoneElses, true);
    await sync(someoneElses);

    expect(document).toEqual(someoneElses);
  });

  it('does not bring back what was cleared, on this iPhone or another', async () => {
    await backUp();
    await service.clearBackup();
    await sync(document);
    expect(holdsOwnBackup()).toBe(false);

    await backUp();
    await sync({ clearedAt: Date.now() });
    expect(holdsOwnBackup()).toBe(false);
    expect(await isBackedUp()).toBe(false);
  });

  it.each([
    ['gone', {}, true, false],
    ['damaged', backupOf(address, 'encr'), true, false],
    ['still there', own, true, true],
    ['back', own, false, true],
  ])('a start notices that the backup is %s', async (_what, content, before, after) => {
    $records.next([{ address, type: 'icloud', date: 1, isBackedUp: before }]);
    document = content;
    await vi.dynamicImportSettled();
    await pass(10_000);

    expect(await isBackedUp()).toBe(after);
    expect(document).toEqual(content);
  });

  it('reads iCloud once, however many backups of this wallet are damaged', async () => {
    $records.next([{ address, type: 'icloud', date: 1, isBackedUp: true }]);
    for (let date = 10; date < 60; date++) Object.assign(document, backupOf(address, 'encr', date));
    Object.assign(document, own);
    await vi.dynamicImportSettled();
    await pass(10_000);

    expect(await isBackedUp()).toBe(true);
    expect(load).toHaveBeenCalledOnce();
  });

  it('takes an iCloud that can’t be read for no answer', async () => {
    await backUp();
    load.mockRejectedValue(new Error('not now'));
    await pass(10_000);
    await sync({});

    expect(await isBackedUp()).toBe(true);
  });

  it('writes nothing for a wallet that was never backed up here', async () => {
    await vi.dynamicImportSettled();
    await sync(someoneElses);
    await pass(10_000);

    expect(document).toEqual(someoneElses);
    expect($records.value).toEqual([]);
  });
});
