import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { UserService } from '../../../core/account/user.service';
import { CloudStore } from '../../../core/native/cloud-store';
import { CloudSettingsService } from './cloud-settings.service';

describe('CloudSettingsService', () => {
  let stored: { backups?: Record<string, unknown> } | undefined;
  let service: CloudSettingsService;
  const load = vi.fn<() => Promise<unknown>>();
  const save = vi.fn<(document: object) => Promise<void>>();

  beforeEach(() => {
    stored = undefined;
    load.mockReset().mockImplementation(async () => structuredClone(stored));
    save.mockReset().mockImplementation(async (document) => void (stored = document));
    TestBed.configureTestingModule({
      providers: [
        { provide: CloudStore, useValue: { load, save } },
        { provide: UserService, useValue: { getEncryptedMnemonic: () => of('encrypted') } },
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

    expect(stored.backups).toEqual({
      [`backup-${otherAddress}-5`]: { mnemonic: 'theirs' },
      [`backup-${address}-1000`]: { mnemonic: 'encrypted' },
      [`backup-${address}-2000`]: { mnemonic: 'encrypted' },
    });
    expect((await service.getActualWalletBackup())?.date).toEqual(new Date(1000));
  });

  it('saves nothing over backups that could not be loaded', async () => {
    load.mockRejectedValueOnce(new Error('no answer'));

    await expect(service.backupMnemonic()).rejects.toThrow('no answer');
    expect(save).not.toHaveBeenCalled();
  });

  it('keeps a damaged backup as it is, and saves nothing over a document that it does not understand', async () => {
    stored = { backups: { damaged: 5 } };
    await service.backupMnemonic();
    expect(stored.backups).toMatchObject({ damaged: 5 });

    load.mockResolvedValue({ backups: 'from a later version' });
    await expect(service.backupMnemonic()).rejects.toThrow('Unexpected reply');
    expect(save).toHaveBeenCalledOnce();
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
