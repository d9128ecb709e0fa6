import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { injectLazily } from '@zerlinprivate/wallet-shared-components/frame';
import { combineLatest, defer, first, firstValueFrom, map, shareReplay, switchMap, type Observable } from 'rxjs';
import { environment } from '../../../environments/environment';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import { firstScreenShown } from '../../core/platform/first-screen';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { SessionService } from '../unlock/session.service';
import { BackupCloud } from './backup-cloud';
import type { BackupEntry } from './backup-format';

interface StoredStatus {
  backups: readonly BackupStatusRecord[];
  address: string;
}

/**
 * The wallet's backups: their stored status, and what can be done with those in the cloud. The first screen shows the
 * status, so the rest is loaded on first use.
 */
@Injectable({ providedIn: 'root' })
export class BackupService {
  private readonly cloud = inject(BackupCloud);
  private readonly reader = injectLazily(() => import('./backup-reader').then((m) => m.BackupReader));
  private readonly user = inject(UserService);
  private readonly warning = injectLazily(() => import('./import-warning').then((m) => m.ImportWarning));
  private readonly zerlin = inject(ZerlinService);

  /** The records of the current wallet, one for each kind of backup. It follows each change of the wallet. */
  readonly $backupCurrentWalletStatus: Observable<readonly BackupStatusRecord[]> = defer(() =>
    combineLatest([this.user.$backup.get(), this.zerlin.$expectedAddress]),
  ).pipe(
    map(([records, address]) => records.filter((record) => record.address === address)),
    shareReplay(1),
  );

  constructor() {
    if (environment.appType === 'web') return; // it has nothing to back up
    const router = inject(Router);
    const session = inject(SessionService);
    session.$locked.subscribe(async () => {
      await firstScreenShown(router); // the session also locks at the start
      if (!session.isAuth) await this.logout();
    });
    if (!inject(WhatPlatformService).shouldBeMock()) void firstScreenShown(router).then(() => this.cloud.watch?.());
  }

  /** Whether the wallet has a manual backup, or one in the cloud that could be read when last written or checked. */
  hasBackup(): Observable<boolean> {
    return this.$backupCurrentWalletStatus.pipe(map((records) => records.some(({ isBackedUp }) => isBackedUp)));
  }

  /** Records the status of one kind of backup of the current wallet. */
  setBackup(
    date: number,
    isBackedUp: boolean,
    type: BackupStatusRecord['type'],
    email?: string,
  ): Observable<StoredStatus> {
    return this.zerlin.$address.pipe(
      first(),
      switchMap((address) =>
        this.user.setBackup(date, address, isBackedUp, type, email).pipe(map((backups) => ({ backups, address }))),
      ),
    );
  }

  async backupMnemonic(): Promise<void> {
    await this.zerlin.waitForAddress(walletTimeout);
    await (await this.cloud.store()).backupMnemonic();
  }

  /** Looks for a restorable backup of the current wallet, and records the result. */
  async checkBackup(): Promise<StoredStatus> {
    const address = await this.zerlin.waitForAddress(walletTimeout); // another wallet may take its place meanwhile
    const { isBackedUp, type, email } = await (await this.reader()).check();
    const backups = await firstValueFrom(this.user.setBackup(Date.now(), address, isBackedUp, type, email));
    return { backups, address };
  }

  async getBackupsId(): Promise<BackupEntry[]> {
    return (await this.cloud.store()).getBackupsId();
  }

  /** The recovery phrase of a backup; undefined when it is damaged or not that of the address in the backup's name. */
  async open(backup: BackupEntry): Promise<string | undefined> {
    return (await this.reader()).open(backup);
  }

  /**
   * Whether the wallet may be replaced. Asks the user first if it has no backup and owns, or may own, certificates.
   * Their answer doesn't count once `closeOn` emits.
   */
  async alertIfImportBackupNotSafe(closeOn?: Observable<unknown>): Promise<boolean> {
    return (await this.warning()).mayReplaceWallet(closeOn);
  }

  /** Removes the backups of all wallets from iCloud. Those in the drive stay. */
  async clearBackup(): Promise<void> {
    await (await this.cloud.store()).clearBackup?.();
  }

  async logout(): Promise<void> {
    if (this.cloud.needsSignIn) await (await this.cloud.store()).logout?.();
  }
}
