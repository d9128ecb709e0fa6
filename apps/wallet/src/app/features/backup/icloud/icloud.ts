import { Injector, inject } from '@angular/core';
import { of } from 'rxjs';
import type { BackupCloud } from '../backup-cloud';
import type { CloudSettingsService } from './cloud-settings.service';

export class ICloud implements BackupCloud {
  private readonly injector = inject(Injector);

  readonly type = 'icloud';
  readonly needsSignIn = false;
  readonly $isOffered = of(true);
  readonly texts = {
    name: 'Backup.icloudBackup',
    lookForBackup: 'Backup.icloudBackupText',
    isBackedUp: 'Backup.icloudBackedup',
    noBackup: 'Backup.noneYet',
    alsoManually: 'Backup.proceedManualIcloud',
    lostWalletFound: 'Error.walletLost.inICloud',
  };

  async store(): Promise<CloudSettingsService> {
    const { CloudSettingsService } = await import('./cloud-settings.service');
    return this.injector.get(CloudSettingsService);
  }

  async clear(): Promise<void> {
    await (await this.store()).clearBackup();
  }

  async watch(): Promise<void> {
    const { ICloudWatch } = await import('./icloud-watch');
    this.injector.get(ICloudWatch).start();
  }
}
