import { inject } from '@angular/core';
import { injectLazily } from '@zerlinprivate/wallet-shared-components/frame';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import type { BackupCloud } from '../backup-cloud';

export class GoogleDrive implements BackupCloud {
  readonly type = 'google';
  readonly needsSignIn = true;
  readonly $isOffered = inject(FeatureFlipService).$isFeatureFlip('googleBackup');
  readonly texts = {
    name: 'Backup.driveBackup',
    lookForBackup: 'Backup.googleDriveBackupText',
    isBackedUp: 'Backup.walletBackedup',
    noBackup: 'Backup.noBackup',
    alsoManually: 'Backup.proceedManual',
  };

  readonly store = injectLazily(() => import('./google-drive.service').then((m) => m.GoogleDriveService));
}
