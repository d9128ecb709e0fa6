import { Injectable, inject } from '@angular/core';
import { concatMap, firstValueFrom, map, merge, tap, timer } from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { CloudStore } from '../../../core/native/cloud-store';
import { BackupReader } from '../backup-reader';
import { BackupService } from '../backup.service';
import { CloudSettingsService } from './cloud-settings.service';

/** Milliseconds in which iCloud reports what has changed while the app was closed. */
const reportTime = 5000;

/** Renews the wallet's backup if iCloud has discarded it, and keeps the stored status of the backup true. */
@Injectable({ providedIn: 'root' })
export class ICloudWatch {
  private readonly backup = inject(BackupService);
  private readonly iCloud = inject(CloudSettingsService);
  private readonly reader = inject(BackupReader);
  private readonly store = inject(CloudStore);
  private readonly zerlin = inject(ZerlinService);

  start(): void {
    // Renew the backup only in the same account: another may be somebody else's. The first check can't tell them apart.
    const $mayRenew = merge(
      this.store.$changed.pipe(
        // Forget the status at once: if the check fails, a later change must not renew the backup in that account.
        tap(({ isOtherAccount }) => isOtherAccount && void this.iCloud.forgetStatus()),
        map(({ isOtherAccount }) => !isOtherAccount),
      ),
      timer(reportTime).pipe(map(() => false)),
    );
    $mayRenew
      .pipe(
        concatMap((mayRenew) =>
          this.checkBackup(mayRenew).catch((error: unknown) =>
            console.warn('The backup in iCloud was not checked', error),
          ),
        ),
      )
      .subscribe();
  }

  private async checkBackup(mayRenew: boolean): Promise<void> {
    await this.zerlin.waitForAddress();
    const records = await firstValueFrom(this.backup.$backupCurrentWalletStatus);
    const record = records.find(({ type }) => type === 'icloud');
    if (!record) return;
    const { isBackedUp } = await this.reader.check();
    if (isBackedUp === record.isBackedUp) return;
    if (!isBackedUp && mayRenew && !(await this.iCloud.wasClearedSince(record.date))) {
      await this.iCloud
        .backupMnemonic()
        .catch((error: unknown) => console.warn('The backup in iCloud was not renewed', error));
    }
    await this.backup.checkBackup();
  }
}
