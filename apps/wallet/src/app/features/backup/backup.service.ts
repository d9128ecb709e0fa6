import { Injectable, inject } from '@angular/core';
import { validateMnemonic } from '@scure/bip39';
import { wordlist } from '@scure/bip39/wordlists/english';
import type { Network } from '@zerlin/deployment';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { ReplaySubject, combineLatest, first, firstValueFrom, map, switchMap, take, tap, type Observable } from 'rxjs';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { Dialogs } from '../../core/ui/dialogs';
import { SessionService } from '../unlock/session.service';
import { readBackupName, type BackupEntry } from './backup-name';
import { GoogleDriveService } from './google-drive/google-drive.service';
import { CloudSettingsService } from './icloud/cloud-settings.service';

/** A wallet that needs longer to open has no network, and may never open. */
const walletTimeout = 10_000;

interface StoredStatus {
  backups: readonly BackupStatusRecord[];
  address: string;
}

/** The wallet's backups in the cloud, whichever the phone has, and what is known about them. */
@Injectable({ providedIn: 'root' })
export class BackupService {
  private readonly dialogs = inject(Dialogs);
  private readonly drive = inject(GoogleDriveService);
  private readonly iCloud = inject(CloudSettingsService);
  private readonly loader = inject(LoaderService);
  private readonly platform = inject(WhatPlatformService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  private readonly status = new ReplaySubject<readonly BackupStatusRecord[]>(1);
  private network?: Network;
  readonly $backupCurrentWalletStatus = this.status.asObservable();

  constructor() {
    inject(SessionService).$locked.subscribe(() => void this.logout());
  }

  init(network: Network): void {
    this.network = network;
    this.getBackupCurrentWallet().pipe(take(1)).subscribe();
  }

  /** Whether anybody ever looked for a backup, also when none was found. */
  hasBackup(): Observable<boolean> {
    return this.$backupCurrentWalletStatus.pipe(map((records) => records.length > 0));
  }

  /** Notes the state of one kind of backup of the current wallet. */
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
      tap(({ backups, address }) => this.status.next(ofWallet(backups, address))),
    );
  }

  getBackupCurrentWallet(): Observable<readonly BackupStatusRecord[]> {
    return combineLatest([this.user.getBackups(), this.zerlin.$address]).pipe(
      map(([records, address]) => ofWallet(records, address)),
      tap((records) => this.status.next(records)),
    );
  }

  async backupMnemonic(): Promise<void> {
    await this.zerlin.waitForAddress(walletTimeout);
    await (this.platform.isIOS() ? this.iCloud : this.drive).backupMnemonic();
  }

  /** Looks for a backup of the current wallet that can be restored, and notes the answer. */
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

  /** The recovery phrase of a backup; nothing when the backup is damaged. */
  async getMnemonic(backupId: string): Promise<string | undefined> {
    const payload = await (this.platform.isIOS()
      ? this.iCloud.getMnemonic(backupId)
      : this.drive.getFileContent(backupId));
    return payload && this.decrypt(payload.mnemonic);
  }

  /** The recovery phrase of a backup; nothing when it is damaged, or not of the wallet that the backup names. */
  async open(backup: BackupEntry): Promise<string | undefined> {
    const mnemonic = await this.getMnemonic(backup.id);
    if (!mnemonic || !validateMnemonic(mnemonic, wordlist)) return undefined;
    if (this.platform.shouldBeMock()) return mnemonic; // canned backups have made-up names
    const named = readBackupName(backup.name ?? backup.id).address;
    const address = await this.zerlin.addressOf(mnemonic);
    return named?.toLowerCase() === address.toLowerCase() ? mnemonic : undefined;
  }

  /** Asks before another wallet takes the place of one whose certificates would be lost with it. */
  async alertIfImportBackupNotSafe(): Promise<boolean> {
    const [certificates, isBackedUp] = await this.loader.during(() =>
      Promise.all([this.certificates(), this.isBackedUp()]),
    );
    if (!certificates.length || isBackedUp) return true;
    return this.dialogs.confirm({
      header: 'Import.hazardModal.title',
      message: 'Import.hazardModal.description',
      yes: 'Import.hazardModal.buttons.ok',
      no: 'Import.hazardModal.buttons.cancel',
    });
  }

  clearBackup(): void {
    if (this.platform.isIOS()) this.iCloud.clearBackup();
  }

  async logout(): Promise<void> {
    if (!this.platform.isIOS()) await this.drive.logout();
  }

  /** Whether one of the backups gives back the current wallet. */
  private async restoresCurrentWallet(backups: readonly BackupEntry[]): Promise<boolean> {
    if (this.platform.shouldBeMock()) return backups.length > 0; // canned backups are nobody's
    const mnemonic = await firstValueFrom(this.user.getMnemonic());
    for (const { id } of backups) if ((await this.getMnemonic(id)) === mnemonic) return true;
    return false;
  }

  private decrypt(encrypted: string): string | undefined {
    try {
      return this.user.decryptMnemonic(encrypted);
    } catch {
      return undefined;
    }
  }

  /** Asks anew: what the wallet remembers may be older than its last certificate. */
  private async certificates(): Promise<readonly unknown[]> {
    const wallet = await this.zerlin.waitForWallet(this.network, walletTimeout);
    return wallet.methods.getCertificatesId(true);
  }

  /** Unlike `hasBackup`, this takes a look that found nothing for what it is. */
  private async isBackedUp(): Promise<boolean> {
    const address = await this.zerlin.waitForAddress(walletTimeout);
    const records = await firstValueFrom(this.user.getBackups());
    return ofWallet(records, address).some((record) => record.isBackedUp);
  }
}

const ofWallet = (records: readonly BackupStatusRecord[], address: string): readonly BackupStatusRecord[] =>
  records.filter((record) => record.address === address);
