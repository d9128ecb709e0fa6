import { injectLazily } from '@zerlinprivate/wallet-shared-components/frame';
import { of } from 'rxjs';
import type { BackupCloud } from '../backup-cloud';

export class ICloud implements BackupCloud {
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

  readonly store = injectLazily(async () => (await import('./cloud-settings.service')).CloudSettingsService);
  private readonly watcher = injectLazily(async () => (await import('./icloud-watch')).ICloudWatch);

  async clear(): Promise<void> {
    await (await this.store()).clearBackup();
  }

  async watch(): Promise<void> {
    (await this.watcher()).start();
  }
}
