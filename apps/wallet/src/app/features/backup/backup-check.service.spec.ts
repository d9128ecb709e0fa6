import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Interruptions, LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { of } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { address } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { SessionService } from '../unlock/session.service';
import { BackupCheckService } from './backup-check.service';
import { BackupCloud } from './backup-cloud';
import { BackupService } from './backup.service';

describe('BackupCheckService', () => {
  let service: BackupCheckService;
  let hasBackup: boolean;
  const cloud = { needsSignIn: true };
  const checkBackup = vi.fn();
  let dialogs: FakeDialogs;

  beforeEach(() => {
    dialogs = new FakeDialogs();
    hasBackup = false;
    cloud.needsSignIn = true;
    checkBackup.mockReset();
    TestBed.configureTestingModule({
      providers: [
        { provide: BackupService, useValue: { hasBackup: () => of(hasBackup), checkBackup } },
        { provide: EventLoggerService, useValue: {} },
        dialogs.provider,
        { provide: NavController, useValue: {} },
        { provide: SessionService, useValue: { hasSeenBackupWarnModal: false } },
        { provide: BackupCloud, useValue: cloud },
        provideZerlin(),
      ],
    });
    service = TestBed.inject(BackupCheckService);
  });
  afterEach(() => vi.useRealTimers());

  it('warns once that the wallet has no backup', async () => {
    await Promise.all([service.displayIfNeededBackUpModal(), service.displayIfNeededBackUpModal()]);
    await service.displayIfNeededBackUpModal();

    await vi.dynamicImportSettled();
    expect(dialogs.modal).toHaveBeenCalledOnce();
  });

  it('does not warn while interruptions are held back, also if that ends in an error, but when asked again', async () => {
    const failing = TestBed.inject(Interruptions).holdDuring(async () => {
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

  it('does not warn when there is a backup', async () => {
    hasBackup = true;
    await service.displayIfNeededBackUpModal();

    await vi.dynamicImportSettled();
    expect(dialogs.modal).not.toHaveBeenCalled();
  });

  it.each<[string, () => Promise<unknown>, number]>([
    ['can restore the wallet', async () => ({ address, backups: [{ address, isBackedUp: true }] }), 0],
    ['holds only a damaged backup', async () => ({ address, backups: [{ address, isBackedUp: false }] }), 1],
    ['can’t be read', () => Promise.reject(new Error('Not now')), 1],
    ['does not answer', () => new Promise(() => undefined), 1],
  ])('an iPhone without a record of a backup, whose iCloud %s, warns %i times', async (_what, check, times) => {
    vi.useFakeTimers();
    cloud.needsSignIn = false;
    checkBackup.mockImplementation(check);
    const asked = service.displayIfNeededBackUpModal();
    await vi.advanceTimersByTimeAsync(3000);
    await asked;

    await vi.dynamicImportSettled();
    expect(dialogs.modal).toHaveBeenCalledTimes(times);
  });

  it('shows from the first moment of a claim that it is under way', async () => {
    cloud.needsSignIn = false;
    const offered = service.offerImportBeforeClaim();
    expect(TestBed.inject(LoaderService).isVisible).toBe(true);
    await offered;
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  });
});
