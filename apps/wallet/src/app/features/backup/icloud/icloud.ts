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

  readonly store = injectLazily(() => import('./cloud-settings.service').then((m) => m.CloudSettingsService));
  private readonly watcher = injectLazily(() => import('./icloud-watch').then((m) => m.ICloudWatch));

  async watch(): Promise<void> {
    (await this.watcher()).start();
  }
}
