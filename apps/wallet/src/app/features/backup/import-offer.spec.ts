import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { of } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { address, otherAddress } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { BackupService } from './backup.service';
import type { Holding } from './holding';
import { ImportOffer } from './import-offer';
import { ImportWarning } from './import-warning';

const own = { id: `backup-${address}-5` };
const others = [{ id: `backup-${otherAddress}-6` }, { id: own.id.toLowerCase() }];
const stayed = () => false;
const never = () => new Promise<never>(() => undefined);

describe('The offer of an import', () => {
  let offer: ImportOffer;
  let hasBackup: boolean;
  let dialogs: FakeDialogs;
  let router: { url: string };
  const getBackupsId = vi.fn<() => Promise<{ id: string }[]>>();
  const whatIsHeldBy = vi.fn<() => Promise<Holding[]>>();
  const isShown = (): boolean => dialogs.popover.mock.calls.length > 0;

  beforeEach(() => {
    vi.useFakeTimers();
    dialogs = new FakeDialogs();
    hasBackup = false;
    router = { url: '/tab/brand-list' };
    getBackupsId.mockReset().mockResolvedValue(others);
    whatIsHeldBy.mockReset().mockResolvedValue([]);
    TestBed.configureTestingModule({
      providers: [
        dialogs.provider,
        provideZerlin(),
        { provide: Router, useValue: router },
        { provide: BackupService, useValue: { hasBackup: () => of(hasBackup), getBackupsId } },
        { provide: ImportWarning, useValue: { whatIsHeldBy } },
      ],
    });
    offer = TestBed.inject(ImportOffer);
  });
  afterEach(() => vi.useRealTimers());

  /** Waits out all timeouts. */
  async function outlast<T>(work: Promise<T>): Promise<T> {
    work.catch(() => undefined);
    await vi.advanceTimersByTimeAsync(6000);
    await vi.dynamicImportSettled();
    return work;
  }

  it.each<[string, boolean, () => unknown]>([
    ['owns nothing, with all backups', true, () => undefined],
    ['has a backup there among others', false, () => getBackupsId.mockResolvedValue([...others, own])],
    ['has a manual backup', false, () => (hasBackup = true)],
    ['owns something', false, () => whatIsHeldBy.mockResolvedValue(['unknown', 'mainnet/1'])],
    ['may own something', true, () => whatIsHeldBy.mockResolvedValue(['unknown'])],
    ['may still own what the phone knew of', false, () => whatIsHeldBy.mockResolvedValue(['unrefuted'])],
    ['can’t be looked at', false, () => whatIsHeldBy.mockRejectedValue(new Error('no answer'))],
    ['may get something by a claim', false, () => whatIsHeldBy.mockResolvedValue(['unrefuted'])],
    ['finds iCloud empty', false, () => getBackupsId.mockResolvedValue([])],
  ])('to a wallet that %s is made: %s', async (_what, isOffered, prepare) => {
    prepare();
    offer.makeBeforeClaim().catch(() => undefined);
    await outlast(Promise.resolve());

    expect(dialogs.popover.mock.calls).toMatchObject(isOffered ? [[{}, { inputs: { backups: others } }]] : []);
  });

  it.each<[string, () => unknown]>([
    ['a link has overtaken it', () => undefined],
    ['iCloud was empty at first', () => getBackupsId.mockResolvedValueOnce([])],
    ['iCloud did not answer at first', () => getBackupsId.mockImplementationOnce(never)],
  ])('comes before a claim if %s on the collection', async (_what, prepare) => {
    prepare();
    await outlast(offer.make(() => true)).catch(() => undefined);
    expect(isShown()).toBe(false);

    dialogs.close('imported');
    expect(await outlast(offer.makeBeforeClaim())).toBe('imported');
  });

  it.each([
    [undefined, 1],
    ['failed', 2],
  ])('that ended with %s is made %i times', async (outcome, times) => {
    dialogs.close(outcome);
    await outlast(offer.make(stayed));
    expect(await outlast(offer.makeBeforeClaim())).toBe(times === 1 ? undefined : outcome);
    expect(dialogs.popover).toHaveBeenCalledTimes(times);
  });

  it('is no decision, and stops a claim, if a link closes it', async () => {
    dialogs.popover.mockImplementation(async () => void (router.url = '/tab/other'));
    expect(await outlast(offer.makeBeforeClaim())).toBe('failed');
    await outlast(offer.makeBeforeClaim());
    expect(dialogs.popover).toHaveBeenCalledTimes(2);
  });

  it('does not hold up a claim when iCloud is silent', async () => {
    getBackupsId.mockImplementation(never);
    const claim = expect(offer.makeBeforeClaim()).rejects.toThrow();
    await vi.advanceTimersByTimeAsync(3000);
    await claim;
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  });
});
