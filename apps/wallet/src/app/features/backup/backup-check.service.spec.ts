import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { LoaderService } from '@zerlinprivate/wallet-shared-components';
import { defer, of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { address } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { UserService } from '../../core/account/user.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { SessionService } from '../unlock/session.service';
import { BackupCheckService } from './backup-check.service';
import { BackupService } from './backup.service';
import { ImportPopoverComponent } from './restore-cloud/import-popover.component';

const own = `backup-${address}-5`;
const others = ['backup-0x3061750d3dF69ef7B8d4407CB7f3F879Fd9d2398-6', own.toLowerCase()];

describe('BackupCheckService', () => {
  let service: BackupCheckService;
  let hasRecord: boolean;
  let hasFlag: boolean;
  const getBackupsId = vi.fn<() => Promise<{ id: string }[]>>();
  let dialogs: FakeDialogs;

  beforeEach(() => {
    vi.clearAllMocks();
    dialogs = new FakeDialogs();
    hasRecord = hasFlag = false;
    TestBed.configureTestingModule({
      providers: [
        { provide: BackupService, useValue: { hasBackup: () => of(hasRecord), getBackupsId } },
        { provide: EventLoggerService, useValue: {} },
        dialogs.provider,
        { provide: NavController, useValue: {} },
        { provide: SessionService, useValue: { hasSeenBackupWarnModal: false } },
        {
          provide: UserService,
          useValue: { getHasBackup: () => defer(async () => hasFlag), setHasBackup: () => (hasFlag = true) },
        },
        provideZerlin(),
      ],
    });
    service = TestBed.inject(BackupCheckService);
  });

  it('warns once that the wallet has no backup', async () => {
    await Promise.all([service.displayIfNeededBackUpModal(), service.displayIfNeededBackUpModal()]);
    await service.displayIfNeededBackUpModal();

    await vi.dynamicImportSettled();
    expect(dialogs.modal).toHaveBeenCalledOnce();
  });

  it('holds the warning back during other dialogs, also if they fail, and gives it when asked again', async () => {
    const failing = service.holdReminderDuring(async () => {
      await service.displayIfNeededBackUpModal();
      throw new Error('not shown');
    });
    await expect(failing).rejects.toThrow('not shown');
    await vi.dynamicImportSettled();
    expect(dialogs.modal).not.toHaveBeenCalled();

    await service.displayIfNeededBackUpModal();
    await vi.dynamicImportSettled();
    expect(dialogs.modal).toHaveBeenCalledOnce();
  });

  it.each<[string, () => () => void]>([
    [
      'another dialog',
      () => {
        const dialog = document.body.appendChild(document.createElement('ion-action-sheet'));
        return () => dialog.remove();
      },
    ],
    [
      'the loader',
      () => {
        TestBed.inject(LoaderService).showLoader();
        return () => TestBed.inject(LoaderService).dismiss();
      },
    ],
    [
      'the next page',
      () => {
        vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/tab/scan-full-page');
        return () => undefined;
      },
    ],
  ])('does not warn over %s, but when asked again', async (_what, interrupt) => {
    const asked = service.displayIfNeededBackUpModal();
    const end = interrupt();
    await asked;
    await vi.dynamicImportSettled();
    end();
    expect(dialogs.modal).not.toHaveBeenCalled();

    await service.displayIfNeededBackUpModal();
    await vi.dynamicImportSettled();
    expect(dialogs.modal).toHaveBeenCalledOnce();
  });

  it.each([
    ['a record', () => (hasRecord = true)],
    ['the flag', () => (hasFlag = true)],
  ])('does not warn when %s tells of a backup', async (_what, know) => {
    know();
    await service.displayIfNeededBackUpModal();

    await vi.dynamicImportSettled();
    expect(dialogs.modal).not.toHaveBeenCalled();
  });

  it.each([
    ['nothing of an empty cloud', [], false, false],
    ['nothing when one backup is this wallet’s', [...others, own], false, true],
    ['all backups when none is this wallet’s', others, true, false],
  ])('offers %s', async (_what, ids, isOffered, isKnown) => {
    const backups = ids.map((id) => ({ id }));
    getBackupsId.mockResolvedValue(backups);

    await service.openImportWallet();

    expect(dialogs.popover.mock.calls).toEqual(
      isOffered ? [[ImportPopoverComponent, expect.objectContaining({ inputs: { backups } })]] : [],
    );
    expect(hasFlag).toBe(isKnown);
  });

  it('leaves no loader behind when the cloud does not answer', async () => {
    getBackupsId.mockRejectedValue(new Error('no answer'));

    await expect(service.openImportWallet()).rejects.toThrow('no answer');
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  });
});
