import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { UserService } from '../../../core/account/user.service';
import { CloudStore } from '../../../core/native/cloud-store';
import { CloudSettingsService } from './cloud-settings.service';

describe('CloudSettingsService', () => {
  let stored: Record<string, unknown> | undefined;
  let service: CloudSettingsService;
  const load = vi.fn<() => Promise<unknown>>();
  const save = vi.fn<(document: object, overwrite?: boolean) => Promise<void>>();

  beforeEach(() => {
    stored = undefined;
    load.mockReset().mockImplementation(async () => structuredClone(stored));
    save.mockReset().mockImplementation(async (document, overwrite) => {
      stored = { ...(!overwrite && stored), ...document };
    });
    TestBed.configureTestingModule({
      providers: [
        { provide: CloudStore, useValue: { load, save } },
        {
          provide: UserService,
          useValue: { getEncryptedMnemonic: () => of('encrypted'), $backup: { update: async () => undefined } },
        },
        provideZerlin(),
      ],
    });
    service = TestBed.inject(CloudSettingsService);
    return () => vi.restoreAllMocks();
  });

  it('adds a backup to those of other wallets, also when two are made at once', async () => {
    stored = { backups: { [`backup-${otherAddress}-5`]: { mnemonic: 'theirs' } } };

    vi.spyOn(Date, 'now').mockReturnValueOnce(1000).mockReturnValueOnce(2000);
    await Promise.all([service.backupMnemonic(), service.backupMnemonic()]);

    expect(stored['backups']).toEqual({
      [`backup-${otherAddress}-5`]: { mnemonic: 'theirs' },
      [`backup-${address}-1000`]: { mnemonic: 'encrypted' },
      [`backup-${address}-2000`]: { mnemonic: 'encrypted' },
    });
    expect((await service.getActualWalletBackup())?.date).toEqual(new Date(1000));
  });

  it('keeps the backups of two iPhones that back up before iCloud has synced', async () => {
    await service.backupMnemonic();
    const [ownKey, ownName] = [Object.keys(stored!)[0]!, Object.keys(stored!['backups'] as object)[0]!];
    const theirs = { [`${otherAddress}-5`]: { mnemonic: 'theirs' } };
    // iCloud merges by key, and takes each value as the last iPhone has saved it.
    stored = { ...stored, ...theirs, backups: { [`backup-${otherAddress}-5`]: { mnemonic: 'theirs' } } };

    expect(new TextEncoder().encode(ownKey).length).toBeLessThanOrEqual(64);
    expect(await service.getMnemonic(ownName)).toEqual({ mnemonic: 'encrypted' });
    expect((await service.getBackupsId()).map(({ id }) => id).sort()).toEqual(
      [ownName, `backup-${otherAddress}-5`].sort(),
    );

    await service.clearBackup();
    expect(await service.getBackupsId()).toEqual([]);
  });

  it.each([
    ['its own value', { [`${address}-5`]: 5, backups: { [`backup-${address}-5`]: { mnemonic: 'whole' } } }],
    ['the common value', { [`${address}-5`]: { mnemonic: 'whole' }, backups: { [`backup-${address}-5`]: 5 } }],
    ['all of the common value', { [`${address}-5`]: { mnemonic: 'whole' }, backups: 5 }],
  ])('reads a backup although %s is damaged', async (_what, content) => {
    stored = content;

    expect((await service.getBackupsId()).map(({ id }) => id)).toEqual([`backup-${address}-5`]);
    expect(await service.getMnemonic(`backup-${address}-5`)).toEqual({ mnemonic: 'whole' });
  });

  it('tells a damaged backup from one that is no longer there', async () => {
    stored = { [`${address}-5`]: 5 };

    expect(await service.getMnemonic(`backup-${address}-5`)).toBeUndefined();
    await expect(service.getMnemonic(`backup-${address}-6`)).rejects.toThrow();
  });

  it('saves nothing over backups that could not be loaded', async () => {
    load.mockRejectedValueOnce(new Error('no answer'));

    await expect(service.backupMnemonic()).rejects.toThrow('no answer');
    expect(save).not.toHaveBeenCalled();
  });

  it('keeps a damaged backup as it is, and saves nothing over a value that it does not understand', async () => {
    stored = { backups: { damaged: 5 } };
    await service.backupMnemonic();
    expect(stored['backups']).toMatchObject({ damaged: 5 });

    stored = { backups: 'from a later version' };
    await expect(service.getBackupsId()).rejects.toThrow('Unexpected reply');
    await service.backupMnemonic();
    expect(stored['backups']).toBe('from a later version');
    expect(await service.getActualWalletBackup()).toBeDefined();
  });

  it('reports no success when the backup did not arrive', async () => {
    save.mockResolvedValue();

    await expect(service.backupMnemonic()).rejects.toThrow();
  });

  it('takes the address in another letter case for another wallet', async () => {
    stored = { backups: { [`backup-${address.toLowerCase()}-5`]: { mnemonic: 'theirs' } } };

    expect(await service.getActualWalletBackup()).toBeUndefined();
  });
});
