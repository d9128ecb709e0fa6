import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { combineLatest, defer, first, firstValueFrom, map, shareReplay, switchMap, type Observable } from 'rxjs';
import { ChainType } from '../../../config/chain-types';
import { addressOfPhrase } from '../../core/account/address-of-phrase';
import { loadPhraseCheck } from '../../core/account/phrase-check';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { Dialogs } from '../../core/ui/dialogs';
import { PendingNftService } from '../certificates/pending-nft.service';
import { ZerlinBlockchainProxyService } from '../certificates/zerlin-blockchain-proxy.service';
import { SessionService } from '../unlock/session.service';
import { readBackupName, type BackupEntry } from './backup-format';
import { GoogleDriveService } from './google-drive/google-drive.service';
import { CloudSettingsService } from './icloud/cloud-settings.service';

interface StoredStatus {
  backups: readonly BackupStatusRecord[];
  address: string;
}

/** The wallet's cloud backups (iCloud on an iPhone, else the drive) and the stored status of all backups. */
@Injectable({ providedIn: 'root' })
export class BackupService {
  private readonly dialogs = inject(Dialogs);
  private readonly drive = inject(GoogleDriveService);
  private readonly iCloud = inject(CloudSettingsService);
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly loader = inject(LoaderService);
  private readonly pending = inject(PendingNftService);
  private readonly platform = inject(WhatPlatformService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  private network?: Network;

  /** The records of the current wallet, one for each kind of backup. It follows each change of the wallet. */
  readonly $backupCurrentWalletStatus: Observable<readonly BackupStatusRecord[]> = defer(() =>
    combineLatest([this.user.$backup.get(), this.zerlin.$expectedAddress]),
  ).pipe(
    map(([records, address]) => ofWallet(records, address)),
    shareReplay(1),
  );

  constructor() {
    inject(SessionService).$locked.subscribe(() => void this.logout());
  }

  init(network: Network): void {
    this.network = network;
  }

  /** Whether any status is recorded for this wallet, even that of a check which found no backup. */
  hasBackup(): Observable<boolean> {
    return this.$backupCurrentWalletStatus.pipe(map((records) => records.length > 0));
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
    await (this.platform.isIOS() ? this.iCloud : this.drive).backupMnemonic();
  }

  /** Looks for a restorable backup of the current wallet, and records the result. */
  async checkBackup(): Promise<StoredStatus> {
    await this.zerlin.waitForAddress(walletTimeout);
    if (this.platform.isIOS()) {
      const isBackedUp = await this.restoresCurrentWallet(await this.iCloud.getActualWalletBackups());
      return firstValueFrom(this.setBackup(Date.now(), isBackedUp, 'icloud'));
    }
    const { files, email } = await this.drive.checkBackup();
    const isBackedUp = await this.restoresCurrentWallet(files);
    return firstValueFrom(this.setBackup(Date.now(), isBackedUp, 'google', email));
  }

  getBackupsId(): Promise<BackupEntry[]> {
    return this.platform.isIOS() ? this.iCloud.getBackupsId() : this.drive.getBackups();
  }

  /** The recovery phrase of a backup; undefined when the backup is damaged. */
  async getMnemonic(backupId: string): Promise<string | undefined> {
    const payload = await (this.platform.isIOS()
      ? this.iCloud.getMnemonic(backupId)
      : this.drive.getFileContent(backupId));
    return payload && this.user.decryptMnemonic(payload.mnemonic);
  }

  /** Like `getMnemonic`, but also undefined when the phrase is invalid or does not match the address in the name. */
  async open(backup: BackupEntry): Promise<string | undefined> {
    const mnemonic = await this.getMnemonic(backup.id);
    const isValid = await loadPhraseCheck();
    if (!mnemonic || !isValid(mnemonic)) return undefined;
    if (this.platform.shouldBeMock()) return mnemonic; // the browser's mock backups have made-up names
    const named = readBackupName(backup.name ?? backup.id).address;
    const address = await addressOfPhrase(mnemonic);
    return named?.toLowerCase() === address.toLowerCase() ? mnemonic : undefined;
  }

  /** Whether the wallet may be replaced. Asks the user first if it has no backup and owns, or may own, certificates. */
  async alertIfImportBackupNotSafe(): Promise<boolean> {
    const hasCertificatesToLose = await this.loader.during(
      async () => !(await this.isBackedUp()) && this.ownsCertificates(),
    );
    if (hasCertificatesToLose === false) return true;
    return this.dialogs.confirm({
      header: 'Import.hazardModal.title',
      message: hasCertificatesToLose ? 'Import.hazardModal.description' : 'Import.hazardModal.unknown',
      yes: 'Import.hazardModal.buttons.ok',
      no: 'Import.hazardModal.buttons.cancel',
    });
  }

  /** Removes the backups of all wallets from iCloud. Those in the drive stay. */
  async clearBackup(): Promise<void> {
    if (!this.platform.isIOS()) return;
    await this.iCloud.clearBackup();
    await this.user.$backup.update((records) =>
      records.map((record) => (record.type === 'icloud' ? { ...record, isBackedUp: false } : record)),
    );
  }

  async logout(): Promise<void> {
    if (!this.platform.isIOS()) await this.drive.logout();
  }

  private async restoresCurrentWallet(backups: readonly BackupEntry[]): Promise<boolean> {
    // The browser's mock backups never hold this wallet's phrase.
    if (this.platform.shouldBeMock()) return backups.length > 0;
    const mnemonic = await firstValueFrom(this.user.getMnemonic());
    for (const { id } of backups) if ((await this.getMnemonic(id)) === mnemonic) return true;
    return false;
  }

  /** Undefined if none was found and the indexing API could not be asked: its outage must not prevent a restore. */
  private async ownsCertificates(): Promise<boolean | undefined> {
    const wallet = await this.zerlin.waitForWallet(this.network, walletTimeout);
    // Always the main networks too: a scanned test certificate switches the chain type.
    const chainTypes = new Set([ChainType.mainnet, await firstValueFrom(this.user.$chainType.get())]);
    const answers = await Promise.all([
      // Bypasses the SDK's cache, which may lack a certificate that was just claimed.
      wallet.methods.getCertificatesId(true).then((ids) => ids.length > 0),
      ...[...chainTypes].map(
        (chainType) =>
          this.pending.getPendingNfts(chainType).length > 0 ||
          this.indexing.ownsCertificates(chainType, wallet.address).catch(() => undefined),
      ),
    ]);
    if (answers.includes(true)) return true;
    return answers.includes(undefined) ? undefined : false;
  }

  /** Unlike `hasBackup`, false after a check that found no backup. */
  private async isBackedUp(): Promise<boolean> {
    const address = await this.zerlin.waitForAddress(walletTimeout);
    const records = await firstValueFrom(this.user.getBackups());
    return ofWallet(records, address).some((record) => record.isBackedUp);
  }
}

const ofWallet = (records: readonly BackupStatusRecord[], address?: string): readonly BackupStatusRecord[] =>
  records.filter((record) => record.address === address);
