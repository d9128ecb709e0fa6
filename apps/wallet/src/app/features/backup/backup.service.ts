import { Injectable, inject } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { TranslateService } from '@ngx-translate/core';
import { validateMnemonic } from '@scure/bip39';
import { wordlist } from '@scure/bip39/wordlists/english';
import type { Network } from '@zerlin/deployment';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { ReplaySubject, combineLatest, first, firstValueFrom, map, switchMap, take, tap, type Observable } from 'rxjs';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { withTimeout } from '../../core/helpers/with-timeout';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { SessionService } from '../unlock/session.service';
import { readBackupName, type BackupEntry } from './backup-name';
import { GoogleDriveService } from './google-drive/google-drive.service';
import { CloudSettingsService } from './icloud/cloud-settings.service';

/** A wallet that needs longer to open has no network, and may never open. */
const openingTime = 10_000;

interface StoredStatus {
  backups: readonly BackupStatusRecord[];
  address: string;
}

/** The wallet's backups in the cloud, whichever the phone has, and what is known about them. */
@Injectable({ providedIn: 'root' })
export class BackupService {
  private readonly alerts = inject(AlertController);
  private readonly drive = inject(GoogleDriveService);
  private readonly iCloud = inject(CloudSettingsService);
  private readonly loader = inject(LoaderService);
  private readonly platform = inject(WhatPlatformService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  private readonly $network = new ReplaySubject<Network>(1);
  readonly $backupCurrentWalletStatus = new ReplaySubject<readonly BackupStatusRecord[]>(1);

  constructor() {
    inject(SessionService).$locked.subscribe(() => void this.logout());
  }

  init(network: Network): void {
    this.$network.next(network);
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
      tap(({ backups, address }) => this.$backupCurrentWalletStatus.next(ofWallet(backups, address))),
    );
  }

  getBackupCurrentWallet(): Observable<readonly BackupStatusRecord[]> {
    return combineLatest([this.user.getBackups(), this.zerlin.$address]).pipe(
      map(([records, address]) => ofWallet(records, address)),
      tap((records) => this.$backupCurrentWalletStatus.next(records)),
    );
  }

  async backupMnemonic(): Promise<unknown> {
    await this.untilOpen();
    return this.platform.isIOS() ? this.iCloud.backupMnemonic() : this.drive.backupMnemonic();
  }

  /** Looks for a backup of the current wallet that can be restored, and notes the answer. */
  async checkBackup(): Promise<StoredStatus> {
    await this.untilOpen();
    if (this.platform.isIOS()) {
      const isBackedUp = await this.holdPhrase(await this.iCloud.getActualWalletBackups());
      return firstValueFrom(this.setBackup(Date.now(), isBackedUp, 'icloud'));
    }
    const { files, email } = await this.drive.checkBackup();
    const isBackedUp = await this.holdPhrase(files);
    return firstValueFrom(this.setBackup(Date.now(), isBackedUp, 'google', email));
  }

  getBackupsId(): Promise<BackupEntry[]> {
    return this.platform.isIOS() ? this.iCloud.getBackupsId() : this.drive.getBackups();
  }

  /** The recovery phrase of a backup; nothing when the backup is damaged. */
  async getMnemonic(backupId: string): Promise<string | undefined> {
    try {
      const payload = await (this.platform.isIOS()
        ? this.iCloud.getMnemonic(backupId)
        : this.drive.getFileContent(backupId));
      return payload?.mnemonic ? this.decrypt(payload.mnemonic) : undefined;
    } catch (error) {
      if (error instanceof SyntaxError) return undefined; // written half
      throw error;
    }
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
    this.loader.showLoader();
    try {
      const network = await withTimeout(openingTime, firstValueFrom(this.$network));
      const [certificates, isSafe] = await Promise.all([this.certificatesOn(network), this.isBackedUp()]);
      if (!certificates.length || isSafe) return true;
    } finally {
      this.loader.dismiss();
    }
    return this.confirmLoss();
  }

  clearBackup(): void {
    if (this.platform.isIOS()) this.iCloud.clearBackup();
  }

  async logout(): Promise<void> {
    if (!this.platform.isIOS()) await this.drive.logout();
  }

  private async untilOpen(): Promise<void> {
    await withTimeout(openingTime, firstValueFrom(this.zerlin.$address));
  }

  /** Whether one of the backups gives back the current wallet. */
  private async holdPhrase(backups: readonly BackupEntry[]): Promise<boolean> {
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
  private async certificatesOn(network: Network): Promise<readonly unknown[]> {
    const wallet = await this.zerlin.getWalletInstance(network);
    return wallet.methods.getCertificatesId(true);
  }

  /** Unlike `hasBackup`, this takes a look that found nothing for what it is. */
  private async isBackedUp(): Promise<boolean> {
    const address = await firstValueFrom(this.zerlin.$address);
    const records = await firstValueFrom(this.user.getBackups());
    return ofWallet(records, address).some((record) => record.isBackedUp);
  }

  private async confirmLoss(): Promise<boolean> {
    const text = (key: string): string => this.translate.instant(`Import.hazardModal.${key}`) as string;
    const alert = await this.alerts.create({
      header: text('title'),
      message: text('description'),
      buttons: [
        { text: text('buttons.cancel'), role: 'cancel' },
        { text: text('buttons.ok'), role: 'confirm' },
      ],
    });
    await alert.present();
    return (await alert.onDidDismiss()).role === 'confirm';
  }
}

const ofWallet = (records: readonly BackupStatusRecord[], address: string): readonly BackupStatusRecord[] =>
  records.filter((record) => record.address === address);
